export interface Rgb {
  R: number;
  G: number;
  B: number;
}

/** The colours of a controller's lights at the moment. Each light zone has a member, such as `rgbHome`. */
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

/** A message for the player: the key of its text, perhaps with arguments for the text's placeholders. */
export type Prompt = string | { key: string; args?: Prompt[] };

export interface AppUpdateState {
  status: 'idle' | 'checking' | 'available' | 'upToDate' | 'downloading' | 'error';
  currentVersion: string;
  latestVersion: string;
  /** How much of the update has been downloaded, in per cent. */
  progress: number;
  downloadUrl: string;
  releaseNotes: string;
}

/** The release notes of firmware packages as Markdown, by the `Identifier` of the package and the language. */
export type FirmwareNotes = Partial<Record<string, Partial<Record<string, { content: string }>>>>;

export type LogUploadStatus =
  | { status: 'success'; data: { uploadId: string; downloadUrl: string; expiresAt: string } }
  | { status: 'error'; data: { message: string } };
