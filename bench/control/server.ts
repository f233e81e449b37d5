import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { isFromOtherSite, listen } from '../local-server.ts';
import { ControlError, type ControlRequest, type ControlRoute } from './route.ts';

const MAX_BODY_LENGTH = 1_000_000;

/** Reads the JSON object in the body of a request. It's {} if there is no body. */
async function parseBody(request: IncomingMessage): Promise<ControlRequest['body']> {
  let text = '';
  for await (const chunk of request.setEncoding('utf8')) {
    text += chunk;
    if (text.length > MAX_BODY_LENGTH)
      throw new ControlError(413, `A body has at most ${MAX_BODY_LENGTH} characters`);
  }
  try {
    const body: unknown = JSON.parse(text || '{}');
    if (typeof body === 'object' && body !== null && !Array.isArray(body))
      return body as ControlRequest['body'];
  } catch {
    // Invalid JSON gets the same error as a body that is no object.
  }
  throw new ControlError(400, 'The body must be a JSON object');
}

/** Returns what a path has in place of ID and SLOT in a route's pattern. Undefined if the path doesn't match. */
function matchPath(pattern: string, path: string): Pick<ControlRequest, 'id' | 'slot'> | undefined {
  const expression = pattern.replace('/ID', '/(?<id>[^/]+)').replace('/SLOT', '/(?<slot>[^/]+)');
  const match = new RegExp(`^${expression}$`).exec(path);
  if (!match) return undefined;
  const { id = '', slot = '' } = match.groups ?? {};
  try {
    return { id: decodeURIComponent(id), slot: decodeURIComponent(slot) };
  } catch {
    throw new ControlError(400, `${path} is not encoded as a URL`);
  }
}

/** Finds the route for a request, and returns its reply. */
async function handleRequest(routes: ControlRoute[], request: IncomingMessage): Promise<unknown> {
  if (isFromOtherSite(request)) throw new ControlError(403, 'Only for this machine’s own programs');
  const [path = ''] = (request.url ?? '').split('?');
  // Several routes have the same path and different methods.
  const matches = routes.flatMap((route) => {
    const idAndSlot = matchPath(route.pattern, path);
    return idAndSlot ? [{ route, idAndSlot }] : [];
  });
  if (matches.length === 0) throw new ControlError(404, `There is no ${path}`);
  const match = matches.find(({ route }) => route.method === request.method);
  if (!match) {
    const methods = matches.map(({ route }) => route.method).join(', ');
    throw new ControlError(405, `${path} takes ${methods}`);
  }
  return match.route.handle({ ...match.idAndSlot, body: await parseBody(request) });
}

/** Answers in JSON: with the reply of the route, or with {`error`} and a status of 400 or more. */
async function respond(routes: ControlRoute[], request: IncomingMessage, response: ServerResponse) {
  let status = 200;
  let result: unknown;
  try {
    result = (await handleRequest(routes, request)) ?? {};
  } catch (error) {
    status = error instanceof ControlError ? error.status : 500;
    result = { error: error instanceof Error ? error.message : String(error) };
  }
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(result));
}

/** Opens the port through which tests and developers control the bench. Returns its address. */
export const startControl = (routes: ControlRoute[]): Promise<string> =>
  listen(createServer((request, response) => void respond(routes, request, response)));
