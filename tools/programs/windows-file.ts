import { closeSync, openSync, readFileSync, readSync } from 'node:fs';

/** Where a Windows program stores the offset of its header. */
const HEADER_AT = 0x3c;
/** Offsets from the start of the header, as 32-bit programs have them. */
const PROCESSOR_AT = 4;
const SECTIONS_AT = 6;
const OPTIONAL_SIZE_AT = 20;
const OPTIONAL_AT = 24;
const IMPORTS_AT = 128;
const SIGNATURE_SIZE_AT = 156;
/** The lengths of an entry in the tables of sections and of imports, in bytes. */
const SECTION_LENGTH = 40;
const IMPORT_LENGTH = 20;
/** Where an entry in the table of imports has the address of the library's name. */
const IMPORT_NAME_AT = 12;

/** The code of 32-bit Intel processors. */
const X86 = 0x14c;

/** How many bytes are read to check a program's header. Whole programs can be large. */
const HEAD_LENGTH = 4096;

/** The part of a program that begins with its header. */
const headerOf = (bytes: Buffer): Buffer => bytes.subarray(bytes.readUInt32LE(HEADER_AT));

/** Reads the start of a file, which contains the header. */
function readHead(file: string): Buffer {
  const bytes = Buffer.alloc(HEAD_LENGTH);
  const descriptor = openSync(file, 'r');
  readSync(descriptor, bytes);
  closeSync(descriptor);
  return bytes;
}

/** Whether a file is a program or library for 32-bit Windows. */
export function isFor32BitWindows(file: string): boolean {
  const bytes = readHead(file);
  return bytes.toString('latin1', 0, 2) === 'MZ' && headerOf(bytes).readUInt16LE(PROCESSOR_AT) === X86;
}

/** Whether the program has a signature. This doesn't check whether Windows trusts its publisher. */
export const isSigned = (file: string): boolean =>
  headerOf(readHead(file)).readUInt32LE(SIGNATURE_SIZE_AT) > 0;

/** The libraries that a program or library imports. Windows doesn't load it without them. */
export function neededLibraries(file: string): string[] {
  const bytes = readFileSync(file);
  const header = headerOf(bytes);
  const sections = OPTIONAL_AT + header.readUInt16LE(OPTIONAL_SIZE_AT);
  /** Converts an address in memory to an offset in the file. Sections lie in other places there. */
  function fileOffsetOf(address: number): number {
    for (let index = 0; index < header.readUInt16LE(SECTIONS_AT); index++) {
      const [memorySize, memoryStart, fileSize, fileStart] = [8, 12, 16, 20].map((at) =>
        header.readUInt32LE(sections + SECTION_LENGTH * index + at),
      ) as [number, number, number, number];
      const memoryEnd = memoryStart + Math.max(memorySize, fileSize);
      if (address >= memoryStart && address < memoryEnd) return address - memoryStart + fileStart;
    }
    throw new Error(`${file} is damaged`);
  }
  const names: string[] = [];
  const imports = header.readUInt32LE(IMPORTS_AT);
  // The table of imports ends with an empty entry. Each entry has the address of a library's name.
  for (
    let at = imports && fileOffsetOf(imports);
    at && bytes.readUInt32LE(at + IMPORT_NAME_AT);
    at += IMPORT_LENGTH
  ) {
    const nameStart = fileOffsetOf(bytes.readUInt32LE(at + IMPORT_NAME_AT));
    names.push(bytes.toString('latin1', nameStart, bytes.indexOf(0, nameStart)).toLowerCase());
  }
  return names;
}
