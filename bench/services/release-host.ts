import { createHash } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import { setTimeout as pass } from 'node:timers/promises';
import { appManifest } from '#main/support/manifest.ts';
import { settings } from '#main/support/settings.ts';
import { hosts } from '../desktop/net.ts';
import { listen } from '../local-server.ts';

/** What is to be had, and how getting it goes wrong. */
export interface ReleaseOffer {
  /** The newest; without it, the one that runs. */
  version?: string;
  notes?: string;
  /** The installer is not the one that was published. */
  damaged?: boolean;
  /** What becomes of the connection at half of the installer. */
  ending?: string;
  /** It was taken back after it had been announced. */
  withdrawn?: boolean;
  /** Nobody answers. */
  unreachable?: boolean;
  /** The installer's name or address, as the announcement has it. */
  installer?: string;
}

export const endings = ['breaks', 'stalls'];

const PIECES = 20;
const PIECE_TIME = 50;
const published = Buffer.alloc(2_000_000, 'installer ');
const damaged = Buffer.alloc(published.length, 'something ');
const sha512 = createHash('sha512').update(published).digest('base64');

const root = new URL(settings.releaseHost);
let offer: ReleaseOffer = {};
export const offerRelease = (next: ReleaseOffer): void => void (offer = next);

const describe = (version: string, file: string): string =>
  JSON.stringify({
    version,
    releaseNotes: offer.notes,
    path: file,
    sha512,
    files: [{ url: file, sha512, size: published.length }],
  });

async function sendInstaller(response: ServerResponse): Promise<void> {
  const content = offer.damaged ? damaged : published;
  const size = content.length / PIECES;
  response.writeHead(200, { 'Content-Length': content.length });
  for (let piece = 0; piece < PIECES; piece++) {
    if (offer.ending && piece === PIECES / 2) {
      if (offer.ending === 'breaks') response.destroy();
      return;
    }
    response.write(content.subarray(piece * size, (piece + 1) * size));
    await pass(PIECE_TIME);
  }
  response.end();
}

const server = createServer((request, response) => {
  if (offer.unreachable) return void request.socket.destroy();
  const { version = appManifest.version, withdrawn, installer } = offer;
  const file = `Velkora-Connect-Setup-${version}.exe`;
  // Elsewhere than on Windows, the updater puts the system's name into that of the file.
  const [path = ''] = (request.url ?? '').replace(/latest-\w+/, 'latest').split('?');
  const files: Readonly<Record<string, () => unknown>> = {
    'latest.yml': () => response.end(describe(version, installer ?? file)),
    [`${version}/latest.yml`]: () => response.end(describe(withdrawn ? '0.0.1' : version, file)),
    [`${version}/${file}`]: () => (request.method === 'HEAD' ? response.end() : sendInstaller(response)),
  };
  const answer = path.startsWith(root.pathname) && files[decodeURI(path.slice(root.pathname.length))];
  if (answer) answer();
  else response.writeHead(404).end();
});

export const startReleaseHost = async (): Promise<void> =>
  void hosts.set(root.hostname, await listen(server));
