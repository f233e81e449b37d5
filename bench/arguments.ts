import { parseArgs } from 'node:util';

export const usage = `Options:
  --headless           open no browser; the page is for whoever opens its address
  --browser            open one in any case, unseen where there is no display
  --controllers LIST   plug these in at the start, such as V6,W4_8K
  --plain              these answer and tell no more than they must
  --user-data DIR      keep the program's data there (otherwise in a new folder, removed at the end)
  --locale LANGUAGE    the system's language, such as de
  --program DIR        run the program in this folder (otherwise the one that was built last)
  --native             with the real packages for hardware, as \`npm run windows\` prepares them`;

export interface Arguments {
  isHeadless: boolean;
  hasBrowser: boolean;
  controllers: string[];
  isPlain: boolean;
  userData?: string;
  locale?: string;
  program?: string;
  isNative: boolean;
}

export function readArguments(args: string[]): Arguments {
  const { values } = parseArgs({
    args,
    options: {
      headless: { type: 'boolean', default: false },
      browser: { type: 'boolean', default: false },
      controllers: { type: 'string', default: '' },
      plain: { type: 'boolean', default: false },
      'user-data': { type: 'string' },
      locale: { type: 'string' },
      program: { type: 'string' },
      native: { type: 'boolean', default: false },
    },
  });
  return {
    isHeadless: values.headless,
    hasBrowser: values.browser,
    controllers: values.controllers.split(',').filter(Boolean),
    isPlain: values.plain,
    userData: values['user-data'],
    locale: values.locale,
    program: values.program,
    isNative: values.native,
  };
}
