import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { arch, platform } from 'node:os';
import { dirname, join } from 'node:path';
import { net } from 'electron';
import { isRecord } from '#common/plain-data.ts';
import type { LogUploadStatus } from '#common/records/reports.ts';
import { flushLogs, log } from './log.ts';
import { appManifest } from './manifest.ts';
import { settings } from './settings.ts';

const ENDPOINT = `${settings.logService}/functions/v1/rapid-processor`;
const LOG_NAMES = ['main', 'renderer'];
const MEGABYTE = 1024 * 1024;
const MAX_FILE_SIZE = 5 * MEGABYTE;
/** In milliseconds. */
const TIMEOUT = 30_000;
/** In characters. A failing service may reply with a whole web page as its error message. */
const MAX_MESSAGE_LENGTH = 300;

/** Creates the id that the user tells support. It begins with the date. */
function generateUploadId(): string {
  const day = new Date().toISOString().slice(2, 10).replaceAll('-', '');
  return day + randomBytes(3).toString('hex').toUpperCase();
}

/** Reads a log together with its previous file. If both are too long, only the end is kept. */
async function readLog(folder: string, name: string): Promise<File | undefined> {
  const contents = [`${name}.old.log`, `${name}.log`].map((file) =>
    readFile(join(folder, file)).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') log.error('Failed to process log file:', file, error);
      return Buffer.alloc(0);
    }),
  );
  const text = Buffer.concat(await Promise.all(contents));
  if (!text.length) return undefined;
  const megabytes = (MAX_FILE_SIZE / MEGABYTE).toFixed(1);
  const header = `[File ${name}.log truncated - showing last ${megabytes}MB]\n\n`;
  const content = text.length > MAX_FILE_SIZE ? [header, text.subarray(-MAX_FILE_SIZE)] : [text];
  return new File(content, `${name}.log`, { type: 'text/plain' });
}

async function readLogs(): Promise<File[]> {
  flushLogs();
  const folder = dirname(log.transports.file.getFile().path);
  const files = await Promise.all(LOG_NAMES.map((name) => readLog(folder, name)));
  return files.filter((file) => file !== undefined);
}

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

async function send(form: FormData): Promise<unknown> {
  try {
    const response = await net.fetch(ENDPOINT, {
      method: 'POST',
      body: form,
      headers: {
        Authorization: `Bearer ${settings.logServiceKey}`,
        'User-Agent': `Velkora-Connect/${appManifest.version}`,
      },
      signal: AbortSignal.timeout(TIMEOUT),
    });
    if (response.ok) return await response.json();
    const { status, statusText } = response;
    throw new Error(`Upload failed: ${status} ${statusText} - ${await response.text()}`);
  } catch (error) {
    // Only the timeout aborts a request. The platform can report it under both names.
    const isTimeout = /^(Timeout|Abort)Error$/.test((error as Error).name);
    if (!isTimeout) throw error;
    throw new Error('Upload timeout after 30 seconds', { cause: error });
  }
}

/** Messages for the user, each with a pattern for the errors that it explains. */
const explanations: readonly (readonly [pattern: RegExp, message: string])[] = [
  [/fetch|net::/, 'Network connection failed, please check your network settings'],
  [/JSON/, 'Data format error, please try again'],
  [/Upload ID already exists/, 'Upload ID already exists, please try again'],
  [/Storage upload failed/, 'Storage upload failed, please check your configuration'],
];

/**
 * The host of the service is unknown, or something between closes the connection. For these errors, the system's own
 * message is more helpful.
 */
const isUnreachable = (message: string): boolean =>
  /^net::ERR_(NAME_NOT_RESOLVED|CONNECTION_RESET)/.test(message);

function explain(error: unknown): string {
  const { message } = error as Error;
  if (isUnreachable(message)) return `Network error: ${message}`;
  const [, explanation] = explanations.find(([pattern]) => pattern.test(message)) ?? [];
  return explanation ?? (message.slice(0, MAX_MESSAGE_LENGTH) || 'Upload failed');
}

/** Uploads both logs for support. Never rejects: the status tells if the upload has failed. */
export async function uploadLogs(): Promise<LogUploadStatus> {
  const uploadId = generateUploadId();
  log.info('Starting log upload with ID:', uploadId);
  try {
    const files = await readLogs();
    if (!files.length) throw new Error('No log files found');
    const reply = await send(createForm(files, uploadId));
    if (!isRecord(reply) || typeof reply.uploadId !== 'string') throw new Error('No upload ID in the JSON');
    log.info('Log upload successful:', reply);
    const { downloadUrl = '', expiresAt = '' } = reply;
    return {
      status: 'success',
      data: { uploadId: reply.uploadId, downloadUrl: String(downloadUrl), expiresAt: String(expiresAt) },
    };
  } catch (error) {
    log.error('Log upload failed:', error);
    return { status: 'error', data: { message: explain(error) } };
  }
}
