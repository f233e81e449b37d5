import { parseArgs } from 'node:util';

export const usage = `Options:
  --headless           open no browser; open the page's address yourself to see the window
  --browser            always open a browser, invisible where there is no display
  --controllers LIST   plug in these controllers at the start, such as V6,W4_8K
  --plain              make them send only the replies and reports that the program may rely on
  --user-data DIR      keep the program's data there (otherwise in a temporary folder)
  --locale LANGUAGE    the system's language, such as de
  --program DIR        run the program in this folder (otherwise the latest build)
  --native             use the real packages for hardware, as \`npm run windows\` prepares them`;

export interface Arguments {
  isHeadless: boolean;
  alwaysOpensBrowser: boolean;
  controllers: string[];
  /** Makes these controllers plain: they only send the replies and reports that the program may rely on. */
  isPlain: boolean;
  userData?: string;
  locale?: string;
  program?: string;
  /** Whether the program gets the real packages `koffi` and `node-hid`. Only works on Windows. */
  usesNativePackages: boolean;
}

/** Reads the options that `usage` describes. Throws if one is unknown or lacks its value. */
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
    alwaysOpensBrowser: values.browser,
    controllers: values.controllers.split(',').filter(Boolean),
    isPlain: values.plain,
    userData: values['user-data'],
    locale: values.locale,
    program: values.program,
    usesNativePackages: values.native,
  };
}
