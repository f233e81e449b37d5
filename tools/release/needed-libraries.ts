import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { neededLibraries } from '../programs/windows-file.ts';

/** Libraries that every Windows since 10 has. The C++ runtime isn't among them: only some PCs have it. */
const systemLibraries =
  /^(api-ms-win-.*|(advapi32|bcrypt|bcryptprimitives|cfgmgr32|comctl32|comdlg32|crypt32|gdi32|hid|iphlpapi|kernel32|msvcrt|ntdll|ole32|oleaut32|rpcrt4|secur32|setupapi|shell32|shlwapi|ucrtbase|user32|userenv|version|winmm|wintrust|winusb|ws2_32|xinput1_4|xinput9_1_0)\.dll)$/;

/**
 * Libraries that the native files in a folder need to load, but that neither Windows has nor the folder of the file.
 */
export function missingLibraries(folder: string): string[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /\.(node|dll)$/i.test(name),
  );
  return files.flatMap((name) => {
    const neighbours = readdirSync(join(folder, dirname(name))).map((file) => file.toLowerCase());
    return neededLibraries(join(folder, name))
      .filter((library) => !systemLibraries.test(library) && !neighbours.includes(library))
      .map((library) => `${library}, for ${name}`);
  });
}
