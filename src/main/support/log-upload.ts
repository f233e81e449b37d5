import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { arch, platform } from 'node:os';
import { dirname, join } from 'node:path';
import { net } from 'electron';
import { isPlainObject } from '#common/plain-data.ts';
import type { LogUploadStatus } from '#common/records/reports.ts';
import { flushLogs, log } from './log.ts';
import { appManifest } from './manifest.ts';
import { makerConstants } from './maker-constants.ts';

const ENDPOINT = `${makerConstants.logService}/functions/v1/rapid-processor`;
/** The names of the logs: that of the main side, and that of the page. */
const LOG_NAMES = ['main', 'renderer'];
const MEGABYTE = 1024 * 1024;
const MAX_FILE_SIZE = 5 * MEGABYTE;
const TIMEOUT = 30_000;
/** The most characters of an error that the player sees. A failing service may reply with a whole web page. */
const MAX_MESSAGE_LENGTH = 300;

/** Returns the id by which support finds the uploaded logs. */
function generateUploadId(): string {
  // The date in six digits, such as 261223 for 23 December 2026.
  const day = new Date().toISOString().slice(2, 10).replaceAll('-', '');
  const randomDigits = randomBytes(3).toString('hex').toUpperCase();
  return day + randomDigits;
}

/** Reads a log file. Returns an empty buffer if the file doesn't exist or can't be read. */
async function readLogFile(folder: string, fileName: string): Promise<Buffer> {
  try {
    return await readFile(join(folder, fileName));
  } catch (error) {
    const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
    if (!isMissing) log.error('Failed to process log file:', fileName, error);
    return Buffer.alloc(0);
  }
}

/** Joins the two files of a log, the older one first. Of a long log, only the end is uploaded. */
async function readLog(folder: string, name: string): Promise<File | undefined> {
  const parts = await Promise.all([
    readLogFile(folder, `${name}.old.log`),
    readLogFile(folder, `${name}.log`),
  ]);
  const text = Buffer.concat(parts);
  if (!text.length) return undefined;
  const megabytes = (MAX_FILE_SIZE / MEGABYTE).toFixed(1);
  const header = `[File ${name}.log truncated - showing last ${megabytes}MB]\n\n`;
  const isTooLong = text.length > MAX_FILE_SIZE;
  const content = isTooLong ? [header, text.subarray(-MAX_FILE_SIZE)] : [text];
  return new File(content, `${name}.log`, { type: 'text/plain' });
}

async function readLogs(): Promise<File[]> {
  // The last lines of the logs may not be in the files yet.
  flushLogs();
  const folder = dirname(log.transports.file.getFile().path);
  const files = await Promise.all(LOG_NAMES.map((name) => readLog(folder, name)));
  return files.filter((file) => file !== undefined);
}

/** Returns the logs in the form that the log service requires. The names of the fields are given by the service. */
function createForm(files: readonly File[], uploadId: string): FormData {
  const form = new FormData();
  for (const file of files) form.append('files', file);
  const fields = {
    uploadId,
    timestamp: new Date().toISOString(),
    appVersion: appManifest.version,
    platform: platform(),
    arch: arch(),
  };
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  return form;
}

/** Uploads the logs, and resolves to the reply. `explanationOf` recognises errors by words in their messages. */
async function send(form: FormData): Promise<unknown> {
  try {
    const response = await net.fetch(ENDPOINT, {
      method: 'POST',
      body: form,
      headers: {
        Authorization: `Bearer ${makerConstants.logServiceKey}`,
        'User-Agent': `Velkora-Connect/${appManifest.version}`,
      },
      signal: AbortSignal.timeout(TIMEOUT),
    });
    if (response.ok) return await response.json();
    const { status, statusText } = response;
    throw new Error(`Upload failed: ${status} ${statusText} - ${await response.text()}`);
  } catch (error) {
    // A timeout ends `fetch` with one of these two errors.
    const isTimeout = ['TimeoutError', 'AbortError'].includes((error as Error).name);
    if (!isTimeout) throw error;
    throw new Error(`Upload timeout after ${TIMEOUT / 1000} seconds`, { cause: error });
  }
}

const UNREADABLE_REPLY = 'Data format error, please try again';

/** What the player reads if the message of an error matches the pattern. The first match counts. */
const explanations: readonly (readonly [pattern: RegExp, explanation: string])[] = [
  [/fetch|net::/, 'Network connection failed, please check your network settings'],
  [/JSON/, UNREADABLE_REPLY],
  [/Upload ID already exists/, 'Upload ID already exists, please try again'],
  [/Storage upload failed/, 'Storage upload failed, please check your configuration'],
];

const isConnectionError = (message: string): boolean =>
  /^net::ERR_(NAME_NOT_RESOLVED|CONNECTION_RESET)/.test(message);

/** Converts an error into the text that the player reads. */
function explanationOf(error: unknown): string {
  const { message } = error as Error;
  // Such a message contains a code, which says more than the explanation of other network errors.
  if (isConnectionError(message)) return `Network error: ${message}`;
  const [, explanation] = explanations.find(([pattern]) => pattern.test(message)) ?? [];
  if (explanation) return explanation;
  return message.slice(0, MAX_MESSAGE_LENGTH) || 'Upload failed';
}

/** Uploads the logs for support. Never rejects: if the upload fails, the status says why. */
export async function uploadLogs(): Promise<LogUploadStatus> {
  const uploadId = generateUploadId();
  log.info('Starting log upload with ID:', uploadId);
  try {
    const files = await readLogs();
    if (!files.length) throw new Error('No log files found');
    const form = createForm(files, uploadId);
    const reply = await send(form);
    if (!isPlainObject(reply) || typeof reply.uploadId !== 'string')
      throw new Error(UNREADABLE_REPLY, { cause: 'The reply has no upload ID' });
    log.info('Log upload successful:', reply);
    const { downloadUrl = '', expiresAt = '' } = reply;
    return {
      status: 'success',
      data: { uploadId: reply.uploadId, downloadUrl: String(downloadUrl), expiresAt: String(expiresAt) },
    };
  } catch (error) {
    log.error('Log upload failed:', error);
    return { status: 'error', data: { message: explanationOf(error) } };
  }
}
