import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { neededLibraries } from '../programs/windows-file.ts';

/** Every Windows since 10 has these. That of C++ is not among them: other programs may have brought it, or not. */
const ofWindows =
  /^(api-ms-win-.*|(advapi32|bcrypt|bcryptprimitives|cfgmgr32|comctl32|comdlg32|crypt32|gdi32|hid|iphlpapi|kernel32|msvcrt|ntdll|ole32|oleaut32|rpcrt4|secur32|setupapi|shell32|shlwapi|ucrtbase|user32|userenv|version|winmm|wintrust|winusb|ws2_32|xinput1_4|xinput9_1_0)\.dll)$/;

/** What files in the folder need that neither Windows has nor lies beside them. Without it, they don't load. */
export function missingLibraries(folder: string): string[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /\.(node|dll)$/i.test(name),
  );
  return files.flatMap((name) => {
    const beside = readdirSync(join(folder, dirname(name))).map((other) => other.toLowerCase());
    return neededLibraries(join(folder, name))
      .filter((library) => !ofWindows.test(library) && !beside.includes(library))
      .map((library) => `${library}, for ${name}`);
  });
}
