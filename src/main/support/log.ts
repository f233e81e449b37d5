import { EOL } from 'node:os';
import { join } from 'node:path';
import { inspect } from 'node:util';
import electronLog from 'electron-log/node.js';

/** In bytes. */
const MAX_FILE_SIZE = 5 * 1024 * 1024;
/** In characters. */
const MAX_LINE_LENGTH = 100_000;
const MAX_BATCH_LENGTH = 256 * 1024;

type Log = ReturnType<typeof electronLog.create>;

/** Adds the cause to an error's text. It can be the only part that names a missing file. */
const withCause = (item: unknown): unknown =>
  item instanceof Error && item.cause !== undefined ? inspect(item) : item;

function createLog(logId: string): Log {
  const created = electronLog.create({ logId });
  created.hooks.push((message) => ({ ...message, data: message.data.map(withCause) }));
  created.transports.file.level = created.transports.console.level = false;
  return created;
}

/** The log of the main side. */
export const log = createLog('main');
/** The log of the page. */
export const pageLog = createLog('renderer');

const pendingWrites = new Set<() => void>();

/** Writes all pending lines. Also runs after each turn of the event loop, and when the process exits. */
export const flushLogs = (): void => pendingWrites.forEach((write) => write());

/**
 * Starts logging to files in this folder. Before that, nothing is logged. A full file is renamed to `….old.log`, and
 * replaces the previous one.
 */
export function openLogs(folder: string): void {
  for (const opened of [log, pageLog]) {
    const { file, console } = opened.transports;
    file.resolvePathFn = () => join(folder, `${opened.logId}.log`);
    file.maxSize = MAX_FILE_SIZE;
    file.level = console.level = 'debug';
    writeInBatches(file.getFile() as unknown as LineFile);
  }
  pageLog.transports.console.level = 'warn';
  for (const stream of [process.stdout, process.stderr]) stream.on('error', stopConsoleLog);
  process.on('exit', flushLogs);
}

/** Call when the terminal has been closed. Each failure to write there would be logged there again, without end. */
function stopConsoleLog(): void {
  log.transports.console.level = pageLog.transports.console.level = false;
}

interface LineFile {
  writeLine(text: string): void;
}

/** Collects lines and writes them together. The library opens the file for each write, which takes most of the time. */
function writeInBatches(file: LineFile): void {
  const writeNow = file.writeLine.bind(file);
  let batch = '';
  const write = (): void => {
    pendingWrites.delete(write);
    if (batch) writeNow(batch);
    batch = '';
  };
  file.writeLine = (text) => {
    batch += (batch && EOL) + text.slice(0, MAX_LINE_LENGTH);
    if (!pendingWrites.size) setImmediate(flushLogs);
    pendingWrites.add(write);
    if (batch.length > MAX_BATCH_LENGTH) write();
  };
}
