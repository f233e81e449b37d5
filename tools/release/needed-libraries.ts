import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Where a 32-bit Windows program says what, from the place that its first bytes name. */
const HEADER_AT = 0x3c;
const SECTIONS_AT = 6;
const OPTIONAL_SIZE_AT = 20;
const OPTIONAL_AT = 24;
const IMPORTS_AT = 128;
const SECTION = 40;
const IMPORT = 20;

/** The libraries without which the system doesn't load a file. */
function neededLibraries(file: string): string[] {
  const bytes = readFileSync(file);
  const header = bytes.readUInt32LE(HEADER_AT);
  const sections = header + OPTIONAL_AT + bytes.readUInt16LE(header + OPTIONAL_SIZE_AT);
  /** In memory, the file's parts lie elsewhere. */
  function placeOf(address: number): number {
    for (let index = 0; index < bytes.readUInt16LE(header + SECTIONS_AT); index++) {
      const [size, start, length, place] = [8, 12, 16, 20].map((at) =>
        bytes.readUInt32LE(sections + SECTION * index + at),
      ) as [number, number, number, number];
      if (address >= start && address < start + Math.max(size, length)) return address - start + place;
    }
    throw new Error(`${file} is damaged`);
  }
  const names: string[] = [];
  const imports = bytes.readUInt32LE(header + IMPORTS_AT);
  for (let at = imports && placeOf(imports); at && bytes.readUInt32LE(at + 12); at += IMPORT) {
    const name = placeOf(bytes.readUInt32LE(at + 12));
    names.push(bytes.toString('latin1', name, bytes.indexOf(0, name)).toLowerCase());
  }
  return names;
}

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
