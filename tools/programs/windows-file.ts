import { closeSync, openSync, readFileSync, readSync } from 'node:fs';

/** Where a 32-bit Windows program says what, from the place that its first bytes name. */
const HEADER_AT = 0x3c;
const PROCESSOR_AT = 4;
const SECTIONS_AT = 6;
const OPTIONAL_SIZE_AT = 20;
const OPTIONAL_AT = 24;
const IMPORTS_AT = 128;
const SIGNATURE_SIZE_AT = 156;
const SECTION = 40;
const IMPORT = 20;

const X86 = 0x14c;

/** Enough to say what a program is, and some are large. */
const BEGINNING = 4096;

const headerOf = (bytes: Buffer): Buffer => bytes.subarray(bytes.readUInt32LE(HEADER_AT));

function beginningOf(file: string): Buffer {
  const bytes = Buffer.alloc(BEGINNING);
  const opened = openSync(file, 'r');
  readSync(opened, bytes);
  closeSync(opened);
  return bytes;
}

export function isFor32BitWindows(file: string): boolean {
  const bytes = beginningOf(file);
  return bytes.toString('latin1', 0, 2) === 'MZ' && headerOf(bytes).readUInt16LE(PROCESSOR_AT) === X86;
}

/** Whether it names its publisher, not whether that is one whom Windows trusts. */
export const isSigned = (file: string): boolean =>
  headerOf(beginningOf(file)).readUInt32LE(SIGNATURE_SIZE_AT) > 0;

/** The libraries without which the system doesn't load a file. */
export function neededLibraries(file: string): string[] {
  const bytes = readFileSync(file);
  const header = headerOf(bytes);
  const sections = OPTIONAL_AT + header.readUInt16LE(OPTIONAL_SIZE_AT);
  /** In memory, the file's parts lie elsewhere. */
  function placeOf(address: number): number {
    for (let index = 0; index < header.readUInt16LE(SECTIONS_AT); index++) {
      const [size, start, length, place] = [8, 12, 16, 20].map((at) =>
        header.readUInt32LE(sections + SECTION * index + at),
      ) as [number, number, number, number];
      if (address >= start && address < start + Math.max(size, length)) return address - start + place;
    }
    throw new Error(`${file} is damaged`);
  }
  const names: string[] = [];
  const imports = header.readUInt32LE(IMPORTS_AT);
  for (let at = imports && placeOf(imports); at && bytes.readUInt32LE(at + 12); at += IMPORT) {
    const name = placeOf(bytes.readUInt32LE(at + 12));
    names.push(bytes.toString('latin1', name, bytes.indexOf(0, name)).toLowerCase());
  }
  return names;
}
