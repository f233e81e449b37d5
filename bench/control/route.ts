/** The control port replies with this HTTP status, and the message as `error`. */
export class ControlError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

export interface ControlRequest {
  /** The decoded parts of the path where the pattern has ID and SLOT. */
  id: string;
  slot: string;
  /** The JSON object that was sent, or {}. */
  body: Record<string, unknown>;
}

export interface ControlRoute {
  method: 'GET' | 'POST' | 'DELETE';
  /** A path in which ID and SLOT stand for any text, such as /controllers/ID/image/SLOT. */
  pattern: string;
  /** Returns the reply, which must be convertible to JSON. Throws a ControlError if the request is wrong. */
  handle(request: ControlRequest): unknown;
}
