/** Answered with this status and text. */
export class ControlError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

export interface ControlRequest {
  /** What stood in the place of ID and of SLOT, decoded. */
  id: string;
  slot: string;
  /** The JSON that came along, or {}. */
  body: Record<string, unknown>;
}

export interface ControlRoute {
  method: 'GET' | 'POST' | 'DELETE';
  /** ID and SLOT stand for any text: /controllers/ID/image/SLOT */
  pattern: string;
  /** Returns what can be sent as JSON, or throws a ControlError. */
  handle(request: ControlRequest): unknown;
}
