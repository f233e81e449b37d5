// These fields are imported by name, so that the built program doesn't contain the whole package.json.
import { appId, version } from '../../../package.json';

export const appManifest = { appId, version };
