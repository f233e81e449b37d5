export interface Rgb {
  R: number;
  G: number;
  B: number;
}

/** The colours that a controller shows now, one entry a light zone. */
export interface LightColourReport {
  ConfigIndex?: number;
  deviceId: string;
  [zone: string]: Rgb | number | string | undefined;
}

/** How an operation ended; the key names the text to show. */
export interface OperationResult {
  success: boolean;
  messageKey?: string;
}

/** A text to show: its key, or the key with arguments that may be prompts themselves. */
export type Prompt = string | { key: string; args?: Prompt[] };

export interface AppUpdateState {
  status: 'idle' | 'checking' | 'available' | 'upToDate' | 'downloading' | 'error';
  currentVersion: string;
  latestVersion: string;
  /** 0 to 100 */
  progress: number;
  downloadUrl: string;
  /** What the newest version brings, as plain text. */
  releaseNotes: string;
}

/** What is new in firmware packages, by their identifiers and by languages, as their maker puts it in Markdown. */
export type FirmwareNotes = Partial<Record<string, Partial<Record<string, { content: string }>>>>;

export type LogUploadStatus =
  | { status: 'success'; data: { uploadId: string; downloadUrl: string; expiresAt: string } }
  | { status: 'error'; data: { message: string } };
