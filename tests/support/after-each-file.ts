import { afterAll } from 'vitest';
import { endShared } from './program.ts';

afterAll(endShared);
