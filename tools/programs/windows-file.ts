import { closeSync, openSync, readFileSync, readSync } from 'node:fs';

// The files of Windows programs and libraries. All constants that end with AT are offsets in bytes.

/** Where the file says at which offset its header begins. */
const HEADER_OFFSET_AT = 0x3c;
// In the header of a 32-bit program:
const PROCESSOR_AT = 4;
const SECTION_COUNT_AT = 6;
const OPTIONAL_HEADER_SIZE_AT = 20;
const OPTIONAL_HEADER_AT = 24;
const IMPORTS_AT = 128;
const SIGNATURE_SIZE_AT = 156;
// In each entry of the table of sections:
const SECTION_LENGTH = 40;
const SECTION_MEMORY_SIZE_AT = 8;
const SECTION_MEMORY_START_AT = 12;
const SECTION_FILE_SIZE_AT = 16;
const SECTION_FILE_START_AT = 20;
// In each entry of the table of imports:
const IMPORT_LENGTH = 20;
const IMPORT_NAME_AT = 12;

const X86 = 0x14c;

/** Returns the bytes of a file from its header on, without the older header for DOS that comes first. */
const headerOf = (bytes: Buffer): Buffer => bytes.subarray(bytes.readUInt32LE(HEADER_OFFSET_AT));

/** Reads only the first bytes of a file, which contain its header: whole programs can be large. */
function readStart(file: string): Buffer {
  const bytes = Buffer.alloc(4096);
  const descriptor = openSync(file, 'r');
  readSync(descriptor, bytes);
  closeSync(descriptor);
  return bytes;
}

/** Whether a file is made for 32-bit Windows: a program, or a library such as a `.node` file. */
export function isFor32BitWindows(file: string): boolean {
  const bytes = readStart(file);
  const isWindowsProgram = bytes.toString('latin1', 0, 2) === 'MZ';
  return isWindowsProgram && headerOf(bytes).readUInt16LE(PROCESSOR_AT) === X86;
}

/** Whether a program has a signature, valid or not. */
export function isSigned(file: string): boolean {
  const header = headerOf(readStart(file));
  return header.readUInt32LE(SIGNATURE_SIZE_AT) > 0;
}

/**
 * Converts an address in memory, counted from where the program is loaded, to an offset in its file. The two differ, as
 * each section of the file is loaded to an address of its own. Returns undefined if the address lies in no section.
 */
function findFileOffset(address: number, header: Buffer): number | undefined {
  const tableOfSections = OPTIONAL_HEADER_AT + header.readUInt16LE(OPTIONAL_HEADER_SIZE_AT);
  const sectionCount = header.readUInt16LE(SECTION_COUNT_AT);
  for (let index = 0; index < sectionCount; index++) {
    const section = header.subarray(tableOfSections + SECTION_LENGTH * index);
    const memoryStart = section.readUInt32LE(SECTION_MEMORY_START_AT);
    const memorySize = section.readUInt32LE(SECTION_MEMORY_SIZE_AT);
    const fileStart = section.readUInt32LE(SECTION_FILE_START_AT);
    const fileSize = section.readUInt32LE(SECTION_FILE_SIZE_AT);
    const sectionSize = Math.max(memorySize, fileSize); // either of them can be larger
    const offsetInSection = address - memoryStart;
    const isInSection = offsetInSection >= 0 && offsetInSection < sectionSize;
    if (isInSection) return fileStart + offsetInSection;
  }
  return undefined;
}

/** Returns the names of the libraries without which Windows doesn't load a file, in lower case. */
export function neededLibraries(file: string): string[] {
  const bytes = readFileSync(file);
  const header = headerOf(bytes);
  const fileOffsetOf = (address: number): number => {
    const offset = findFileOffset(address, header);
    if (offset === undefined) throw new Error(`${file} is damaged`);
    return offset;
  };
  const addressOfImports = header.readUInt32LE(IMPORTS_AT);
  if (addressOfImports === 0) return [];
  const names: string[] = [];
  let entry = fileOffsetOf(addressOfImports);
  // The table of imports ends with an empty entry.
  while (bytes.readUInt32LE(entry + IMPORT_NAME_AT) !== 0) {
    const nameStart = fileOffsetOf(bytes.readUInt32LE(entry + IMPORT_NAME_AT));
    const nameEnd = bytes.indexOf(0, nameStart);
    names.push(bytes.toString('latin1', nameStart, nameEnd).toLowerCase());
    entry += IMPORT_LENGTH;
  }
  return names;
}
