import { EOL } from 'node:os';
import { join } from 'node:path';
import { inspect } from 'node:util';
import electronLog from 'electron-log/node.js';

const LARGEST_FILE = 5 * 1024 * 1024;
const LONGEST_LINE = 100_000;
const LARGEST_BATCH = 256 * 1024;

type Log = ReturnType<typeof electronLog.create>;

/** An error's own text leaves out its cause, which may be what names a missing file. */
const withCause = (item: unknown): unknown =>
  item instanceof Error && item.cause !== undefined ? inspect(item) : item;

function createLog(logId: string): Log {
  const created = electronLog.create({ logId });
  created.hooks.push((message) => ({ ...message, data: message.data.map(withCause) }));
  created.transports.file.level = created.transports.console.level = false;
  return created;
}

/** The main side's log file. */
export const log = createLog('main');
/** What the page logs. */
export const pageLog = createLog('renderer');

const pendingWrites = new Set<() => void>();

/** Writes what is still waiting. Runs by itself at the end of each turn and of the process. */
export const flushLogs = (): void => pendingWrites.forEach((write) => write());

/** Until then nothing is logged. A full file is kept as `….old.log` in place of the one before. */
export function openLogs(folder: string): void {
  for (const opened of [log, pageLog]) {
    const { file, console } = opened.transports;
    file.resolvePathFn = () => join(folder, `${opened.logId}.log`);
    file.maxSize = LARGEST_FILE;
    file.level = console.level = 'debug';
    writeInBatches(file.getFile() as unknown as LineFile);
  }
  pageLog.transports.console.level = 'warn';
  for (const stream of [process.stdout, process.stderr]) stream.on('error', leaveTerminal);
  process.on('exit', flushLogs);
}

/** It has gone. Each failure to write there would be logged there in turn, without end. */
function leaveTerminal(): void {
  log.transports.console.level = pageLog.transports.console.level = false;
}

interface LineFile {
  writeLine(text: string): void;
}

/** The library opens the file anew for each line, which costs more than the line. */
function writeInBatches(file: LineFile): void {
  const writeNow = file.writeLine.bind(file);
  let batch = '';
  const write = (): void => {
    pendingWrites.delete(write);
    if (batch) writeNow(batch);
    batch = '';
  };
  file.writeLine = (text) => {
    batch += (batch && EOL) + text.slice(0, LONGEST_LINE);
    if (!pendingWrites.size) setImmediate(flushLogs);
    pendingWrites.add(write);
    if (batch.length > LARGEST_BATCH) write();
  };
}
