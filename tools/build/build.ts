import { currentStamp, isFresh, rememberStamp } from './freshness.ts';
import { parts, type Part, type Platform } from './parts.ts';

async function refresh(part: Part): Promise<void> {
  const stamp = currentStamp(part);
  if (isFresh(part, stamp)) return;
  await part.build();
  rememberStamp(part, stamp);
}

/** Brings the output folder up to date: what one platform needs, or everything. */
export async function buildApp(platform?: Platform): Promise<void> {
  const wanted = parts.filter((part) => !platform || !part.platform || part.platform === platform);
  await Promise.all(wanted.map(refresh));
}
