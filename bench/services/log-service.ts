import { createServer, type IncomingMessage } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { makerConstants } from '#main/support/maker-constants.ts';
import { localAddresses } from '../desktop/net.ts';
import { listen } from '../local-server.ts';

/** The faults of the maker's service for uploaded logs. By default, it accepts each upload. */
export interface LogServiceFault {
  status?: number;
  /** The text of the response, instead of the usual JSON. */
  body?: string;
  /** The service accepts the upload, but never responds. */
  silent?: boolean;
}

interface Upload {
  headers: object;
  /** The texts in the form, by the names of their fields. */
  fields: Record<string, string>;
  /** The texts of the files, by their names. */
  files: Record<string, string>;
}

export const uploads: Upload[] = [];

let fault: LogServiceFault = {};

export function setLogServiceFault(newFault: LogServiceFault): void {
  fault = newFault;
}

/** Reads the form with which the program uploads its logs. */
async function readUpload(request: IncomingMessage): Promise<Upload> {
  const { authorization, 'user-agent': userAgent, 'content-type': type = '' } = request.headers;
  // An `IncomingMessage` of Node can't parse forms, but a `Response` can.
  const form = await new Response(await buffer(request), { headers: { 'content-type': type } }).formData();
  const upload: Upload = { headers: { authorization, userAgent }, fields: {}, files: {} };
  for (const [name, value] of form) {
    if (typeof value === 'string') upload.fields[name] = value;
    else upload.files[value.name] = await value.text();
  }
  return upload;
}

const server = createServer(async (request, response) => {
  const upload = await readUpload(request);
  uploads.push(upload);
  if (fault.silent) return;
  const { uploadId } = upload.fields;
  const defaultResponse = {
    uploadId,
    downloadUrl: `${makerConstants.logService}/logs/${uploadId}`,
    expiresAt: '',
  };
  response.writeHead(fault.status ?? 200).end(fault.body ?? JSON.stringify(defaultResponse));
});

/** Starts the simulated service. The program reaches it at the address of the real one. */
export async function startLogService(): Promise<void> {
  localAddresses.set(new URL(makerConstants.logService).hostname, await listen(server));
}
