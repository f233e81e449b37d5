/** Thrown for a wrong request. The control port replies with this HTTP status, and with the message as `error`. */
export class ControlError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

export interface ControlRequest {
  /** The controller's id from the path, or '' if the route's pattern has no ID. */
  id: string;
  /** The slot from the path, or '' if the pattern has no SLOT. */
  slot: string;
  /** The JSON object that was sent, or {}. */
  body: Record<string, unknown>;
}

/** What the control port does for one kind of request. `../main.ts` lists all routes. */
export interface ControlRoute {
  method: 'GET' | 'POST' | 'DELETE';
  /** A path in which ID and SLOT stand for any text, such as /controllers/ID/image/SLOT. */
  pattern: string;
  /** Returns the reply, which must be convertible to JSON. Throws a ControlError if the request is wrong. */
  handle(request: ControlRequest): unknown;
}
