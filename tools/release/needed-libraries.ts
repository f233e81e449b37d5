import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { neededLibraries } from '../programs/windows-file.ts';

/** The libraries that every Windows since 10 has. The C++ runtime isn't among them, as only some PCs have it. */
const systemLibraries =
  /^(api-ms-win-.*|(advapi32|bcrypt|bcryptprimitives|cfgmgr32|comctl32|comdlg32|crypt32|gdi32|hid|iphlpapi|kernel32|msvcrt|ntdll|ole32|oleaut32|rpcrt4|secur32|setupapi|shell32|shlwapi|ucrtbase|user32|userenv|version|winmm|wintrust|winusb|ws2_32|xinput1_4|xinput9_1_0)\.dll)$/;

/**
 * Finds libraries that native files need, but that are neither a part of Windows nor in the same folder. Returns texts
 * such as "a.dll, for b.node".
 */
export function missingLibraries(folder: string): string[] {
  const allFiles = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  const nativeFiles = allFiles.filter((file) => /\.(node|dll)$/i.test(file));
  return nativeFiles.flatMap((file) => {
    const neighbours = readdirSync(join(folder, dirname(file))).map((name) => name.toLowerCase());
    const missing = neededLibraries(join(folder, file)).filter(
      (library) => !systemLibraries.test(library) && !neighbours.includes(library),
    );
    return missing.map((library) => `${library}, for ${file}`);
  });
}
