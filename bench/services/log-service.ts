import { createServer } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { settings } from '#main/support/settings.ts';
import { hosts } from '../desktop/net.ts';
import { listen } from '../local-server.ts';

/** How the service answers from now on. */
export interface LogServiceFault {
  status?: number;
  /** In place of its usual answer. */
  body?: string;
  /** It takes the files and says nothing. */
  silent?: boolean;
}

/** What it got, oldest first: the fields of the form, and the texts of the files by their names. */
export const uploads: { headers: object; fields: Record<string, string>; files: Record<string, string> }[] =
  [];

let fault: LogServiceFault = {};
export const setLogServiceFault = (next: LogServiceFault): void => void (fault = next);

const server = createServer(async (request, response) => {
  const { authorization, 'user-agent': userAgent, 'content-type': type = '' } = request.headers;
  const form = await new Response(await buffer(request), { headers: { 'content-type': type } }).formData();
  const upload: (typeof uploads)[number] = { headers: { authorization, userAgent }, fields: {}, files: {} };
  for (const [name, value] of form)
    if (typeof value === 'string') upload.fields[name] = value;
    else upload.files[value.name] = await value.text();
  uploads.push(upload);
  if (fault.silent) return;
  const { uploadId } = upload.fields;
  const answer = { uploadId, downloadUrl: `${settings.logService}/logs/${uploadId}`, expiresAt: '' };
  response.writeHead(fault.status ?? 200).end(fault.body ?? JSON.stringify(answer));
});

export const startLogService = async (): Promise<void> =>
  void hosts.set(new URL(settings.logService).hostname, await listen(server));
