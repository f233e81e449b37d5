import { buildApp } from './build.ts';

export default () => buildApp();
