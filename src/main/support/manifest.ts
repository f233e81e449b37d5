// Named imports: the bundle then holds these fields and not the whole file.
import { appId, version } from '../../../package.json';

export const appManifest = { appId, version };
