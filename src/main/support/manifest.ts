// With a default import, the bundle would contain the whole package.json instead of these fields.
import { appId, version } from '../../../package.json';

export const appManifest = { appId, version };
