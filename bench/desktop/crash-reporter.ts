import type { CrashReporter, CrashReporterStartOptions } from 'electron';
import { app } from './app.ts';

let parameters: Record<string, string> = {};

/** Node's own reports take the place of crash dumps. They stay on this machine. */
export const crashReporter: Pick<CrashReporter, 'addExtraParameter' | 'getParameters' | 'start'> = {
  start({ extra = {} }: CrashReporterStartOptions) {
    parameters = { ...extra };
    process.report.directory = app.getPath('crashDumps');
    process.report.reportOnFatalError = true;
  },
  addExtraParameter: (key, value) => void (parameters[key] = value),
  getParameters: () => parameters,
};
