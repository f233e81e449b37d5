export interface Rgb {
  R: number;
  G: number;
  B: number;
}

/** The colours that a controller shows at the moment, one for each light zone. */
export interface LightColourReport {
  ConfigIndex?: number;
  deviceId: string;
  [zone: string]: Rgb | number | string | undefined;
}

export interface OperationResult {
  success: boolean;
  /** The key of the text that tells the player about the result. */
  messageKey?: string;
}

/** A text to show to the player: its key, or its key with arguments, which can be prompts themselves. */
export type Prompt = string | { key: string; args?: Prompt[] };

export interface AppUpdateState {
  status: 'idle' | 'checking' | 'available' | 'upToDate' | 'downloading' | 'error';
  currentVersion: string;
  latestVersion: string;
  /** How much of the update has been downloaded, in per cent. */
  progress: number;
  downloadUrl: string;
  /** What is new in the latest version, as plain text. */
  releaseNotes: string;
}

/** The release notes of firmware packages, by the package's identifier and the language. `content` is Markdown. */
export type FirmwareNotes = Partial<Record<string, Partial<Record<string, { content: string }>>>>;

export type LogUploadStatus =
  | { status: 'success'; data: { uploadId: string; downloadUrl: string; expiresAt: string } }
  | { status: 'error'; data: { message: string } };
