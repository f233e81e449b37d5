import { afterAll } from 'vitest';
import { endSharedProgram } from './program.ts';

afterAll(endSharedProgram);
