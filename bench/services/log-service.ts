import { createServer } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { settings } from '#main/support/settings.ts';
import { hosts } from '../desktop/net.ts';
import { listen } from '../local-server.ts';

/** How the service misbehaves from now on. */
export interface LogServiceFault {
  status?: number;
  /** The text of the response, instead of the usual JSON. */
  body?: string;
  /** The service accepts the upload, but never responds. */
  silent?: boolean;
}

/** The uploads that the service has received, oldest first. `files` holds the text of each file by its name. */
export const uploads: { headers: object; fields: Record<string, string>; files: Record<string, string> }[] =
  [];

let fault: LogServiceFault = {};
export const setLogServiceFault = (newFault: LogServiceFault): void => void (fault = newFault);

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
  const defaultResponse = { uploadId, downloadUrl: `${settings.logService}/logs/${uploadId}`, expiresAt: '' };
  response.writeHead(fault.status ?? 200).end(fault.body ?? JSON.stringify(defaultResponse));
});

export const startLogService = async (): Promise<void> =>
  void hosts.set(new URL(settings.logService).hostname, await listen(server));
