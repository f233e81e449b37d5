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
const NAMES = ['main', 'renderer'];
const MEGABYTE = 1024 * 1024;
const LARGEST_FILE = 5 * MEGABYTE;
const TIME_OUT = 30_000;
/** A service in trouble may answer with a whole page. */
const LONGEST_REASON = 300;

/** The user gives it to support. It begins with the day. */
function generateUploadId(): string {
  const day = new Date().toISOString().slice(2, 10).replaceAll('-', '');
  return day + randomBytes(3).toString('hex').toUpperCase();
}

/** What a log says, with what it said before it was begun anew; of a long one, the end. */
async function readLog(folder: string, name: string): Promise<File | undefined> {
  const parts = [`${name}.old.log`, `${name}.log`].map((file) =>
    readFile(join(folder, file)).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') log.error('Failed to process log file:', file, error);
      return Buffer.alloc(0);
    }),
  );
  const text = Buffer.concat(await Promise.all(parts));
  if (!text.length) return undefined;
  const megabytes = (LARGEST_FILE / MEGABYTE).toFixed(1);
  const header = `[File ${name}.log truncated - showing last ${megabytes}MB]\n\n`;
  const content = text.length > LARGEST_FILE ? [header, text.subarray(-LARGEST_FILE)] : [text];
  return new File(content, `${name}.log`, { type: 'text/plain' });
}

async function readLogs(): Promise<File[]> {
  flushLogs();
  const folder = dirname(log.transports.file.getFile().path);
  const files = await Promise.all(NAMES.map((name) => readLog(folder, name)));
  return files.filter((file) => file !== undefined);
}

function formOf(files: readonly File[], uploadId: string): FormData {
  const form = new FormData();
  for (const file of files) form.append('files', file);
  const facts = { uploadId, timestamp: new Date().toISOString(), appVersion: appManifest.version };
  for (const [name, value] of Object.entries({ ...facts, platform: platform(), arch: arch() }))
    form.append(name, value);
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
      signal: AbortSignal.timeout(TIME_OUT),
    });
    if (response.ok) return await response.json();
    const { status, statusText } = response;
    throw new Error(`Upload failed: ${status} ${statusText} - ${await response.text()}`);
  } catch (error) {
    // Only the clock ends a request; the platform names that in either way.
    if (!/^(Timeout|Abort)Error$/.test((error as Error).name)) throw error;
    throw new Error('Upload timeout after 30 seconds', { cause: error });
  }
}

/** What the user reads, by what the reason says. */
const reasons: readonly (readonly [RegExp, string])[] = [
  [/fetch|net::/, 'Network connection failed, please check your network settings'],
  [/JSON/, 'Data format error, please try again'],
  [/Upload ID already exists/, 'Upload ID already exists, please try again'],
  [/Storage upload failed/, 'Storage upload failed, please check your configuration'],
];

/** Here the system's own words help more: the service's host is not known, or something on the way hangs up. */
const isHostOut = (message: string): boolean =>
  /^net::ERR_(NAME_NOT_RESOLVED|CONNECTION_RESET)/.test(message);

function explain(error: unknown): string {
  const { message } = error as Error;
  if (isHostOut(message)) return `Network error: ${message}`;
  const [, text] = reasons.find(([sign]) => sign.test(message)) ?? [];
  return text ?? (message.slice(0, LONGEST_REASON) || 'Upload failed');
}

/** Sends both logs to support. Never rejects. */
export async function uploadLogs(): Promise<LogUploadStatus> {
  const uploadId = generateUploadId();
  log.info('Starting log upload with ID:', uploadId);
  try {
    const files = await readLogs();
    if (!files.length) throw new Error('No log files found');
    const answer = await send(formOf(files, uploadId));
    if (!isRecord(answer) || typeof answer.uploadId !== 'string') throw new Error('No upload ID in the JSON');
    log.info('Log upload successful:', answer);
    const { downloadUrl = '', expiresAt = '' } = answer;
    return {
      status: 'success',
      data: { uploadId: answer.uploadId, downloadUrl: String(downloadUrl), expiresAt: String(expiresAt) },
    };
  } catch (error) {
    log.error('Log upload failed:', error);
    return { status: 'error', data: { message: explain(error) } };
  }
}
