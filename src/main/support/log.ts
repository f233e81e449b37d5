import { EOL } from 'node:os';
import { join } from 'node:path';
import { inspect } from 'node:util';
import electronLog from 'electron-log/node.js';

const MAX_FILE_SIZE = 5 * 1024 * 1024;
const MAX_LINE_LENGTH = 100_000;
const MAX_BATCH_LENGTH = 256 * 1024;

type Log = ReturnType<typeof electronLog.create>;

/** Converts an error with a cause into a text, as the log would leave out the cause, such as a missing file. */
const withCause = (item: unknown): unknown =>
  item instanceof Error && item.cause !== undefined ? inspect(item) : item;

/** Creates a log that ignores all messages until `openLogs` is called. */
function createLog(logId: string): Log {
  const newLog = electronLog.create({ logId });
  newLog.hooks.push((message) => ({ ...message, data: message.data.map(withCause) }));
  const { file, console } = newLog.transports;
  file.level = console.level = false;
  return newLog;
}

export const log = createLog('main');
/** The page's log. The main side writes it, as the page has no access to files. */
export const pageLog = createLog('renderer');

/** Functions that write the waiting lines of a log file. Each function removes itself from this set. */
const pendingWrites = new Set<() => void>();

/**
 * Writes all waiting lines to the log files. That soon happens anyway, so call this only before the files are read, or
 * if the process may end without a warning.
 */
export const flushLogs = (): void => pendingWrites.forEach((write) => write());

/**
 * Makes both logs write to files in this folder. The library renames a full file, such as `main.log`, to
 * `main.old.log`, in place of the older one.
 */
export function openLogs(folder: string): void {
  for (const openedLog of [log, pageLog]) {
    const { file, console: terminal } = openedLog.transports;
    file.resolvePathFn = () => join(folder, `${openedLog.logId}.log`);
    file.maxSize = MAX_FILE_SIZE;
    file.level = 'debug';
    // The file has all messages of the page. The terminal only shows its warnings and errors.
    terminal.level = openedLog === pageLog ? 'warn' : 'debug';
    // The library's types lack `writeLine`.
    writeInBatches(file.getFile() as unknown as LineFile);
  }
  // Once the terminal is closed, writing to it fails. Each failure would be logged there, too, and so on without end.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', stopConsoleLog);
  process.on('exit', flushLogs);
}

function stopConsoleLog(): void {
  log.transports.console.level = pageLog.transports.console.level = false;
}

interface LineFile {
  writeLine(text: string): void;
}

/** Makes a log file write several lines at a time, as the library opens and closes the file for each write. */
function writeInBatches(file: LineFile): void {
  const writeToFile = file.writeLine.bind(file);
  /** The lines that have to be written, without the last line break, which `writeToFile` adds. */
  let waitingLines = '';
  const writeWaitingLines = (): void => {
    pendingWrites.delete(writeWaitingLines);
    if (waitingLines) writeToFile(waitingLines);
    waitingLines = '';
  };
  file.writeLine = (text) => {
    // A single line must not fill the file.
    const line = text.slice(0, MAX_LINE_LENGTH);
    waitingLines = waitingLines ? waitingLines + EOL + line : line;
    // `flushLogs` writes the waiting lines of all files, so a single call is enough.
    if (!pendingWrites.size) setImmediate(flushLogs);
    pendingWrites.add(writeWaitingLines);
    if (waitingLines.length > MAX_BATCH_LENGTH) writeWaitingLines();
  };
}
