export { startBench as default } from './start-bench.ts';
