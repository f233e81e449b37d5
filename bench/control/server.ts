import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { isForeign, listen } from '../local-server.ts';
import { ControlError, type ControlRequest, type ControlRoute } from './route.ts';

const MAX_BODY_LENGTH = 1_000_000;

async function readBody(request: IncomingMessage): Promise<ControlRequest['body']> {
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

/** Compares a path with a route's pattern. Returns the texts at ID and SLOT, or undefined if it doesn't match. */
function matchPath(pattern: string, path: string): Pick<ControlRequest, 'id' | 'slot'> | undefined {
  const pathParts = path.split('/');
  const placeholders = { ID: '', SLOT: '' };
  const patternParts = pattern.split('/');
  const isMatch = patternParts.every((patternPart, index) => {
    const pathPart = pathParts[index] ?? '';
    if (!(patternPart in placeholders)) return patternPart === pathPart;
    placeholders[patternPart as keyof typeof placeholders] = pathPart;
    return pathPart !== '';
  });
  if (!isMatch || patternParts.length !== pathParts.length) return undefined;
  try {
    return { id: decodeURIComponent(placeholders.ID), slot: decodeURIComponent(placeholders.SLOT) };
  } catch {
    throw new ControlError(400, `${path} is not encoded as a URL`);
  }
}

async function handleRequest(routes: ControlRoute[], request: IncomingMessage): Promise<unknown> {
  if (isForeign(request)) throw new ControlError(403, 'Only for this machine’s own programs');
  const [path = ''] = (request.url ?? '').split('?');
  const matches = routes.flatMap((route) => {
    const placeholders = matchPath(route.pattern, path);
    return placeholders ? [{ route, placeholders }] : [];
  });
  if (matches.length === 0) throw new ControlError(404, `There is no ${path}`);
  const match = matches.find(({ route }) => route.method === request.method);
  if (!match) {
    const methods = matches.map(({ route }) => route.method).join(', ');
    throw new ControlError(405, `${path} takes ${methods}`);
  }
  return match.route.handle({ ...match.placeholders, body: await readBody(request) });
}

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
