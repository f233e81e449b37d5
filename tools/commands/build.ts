export { buildAll as default } from '../build/parts.ts';
