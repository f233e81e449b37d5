import { createHash } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import { sleep } from '#common/times.ts';
import { appManifest } from '#main/support/manifest.ts';
import { settings } from '#main/support/settings.ts';
import { hosts } from '../desktop/net.ts';
import { listen } from '../local-server.ts';

/** The release that the host offers, and what goes wrong when the program downloads it. */
export interface ReleaseOffer {
  /** The newest version. By default, it is the version that is running. */
  version?: string;
  notes?: string;
  /** The installer's content differs from its published digest. */
  damaged?: boolean;
  /** What happens to the connection halfway through the download: one of `endings`. */
  ending?: string;
  /** The release was withdrawn after it had been announced. */
  withdrawn?: boolean;
  /** The host closes each connection without a response. */
  unreachable?: boolean;
  /** The installer's file name or address in `latest.yml`. By default, it is the one that the host really has. */
  installer?: string;
}

export const endings = ['breaks', 'stalls'];

const CHUNKS = 20;
/** The time between two chunks, in ms. */
const CHUNK_INTERVAL = 50;
const publishedInstaller = Buffer.alloc(2_000_000, 'installer ');
const damagedInstaller = Buffer.alloc(publishedInstaller.length, 'something ');
const sha512 = createHash('sha512').update(publishedInstaller).digest('base64');

const root = new URL(settings.releaseHost);
let offer: ReleaseOffer = {};
export const offerRelease = (newOffer: ReleaseOffer): void => void (offer = newOffer);

const releaseManifest = (version: string, file: string): string =>
  JSON.stringify({
    version,
    releaseNotes: offer.notes,
    path: file,
    sha512,
    files: [{ url: file, sha512, size: publishedInstaller.length }],
  });

async function sendInstaller(response: ServerResponse): Promise<void> {
  const content = offer.damaged ? damagedInstaller : publishedInstaller;
  const chunkSize = content.length / CHUNKS;
  response.writeHead(200, { 'Content-Length': content.length });
  for (let chunk = 0; chunk < CHUNKS; chunk++) {
    if (offer.ending && chunk === CHUNKS / 2) {
      if (offer.ending === 'breaks') response.destroy();
      return;
    }
    response.write(content.subarray(chunk * chunkSize, (chunk + 1) * chunkSize));
    await sleep(CHUNK_INTERVAL);
  }
  response.end();
}

const server = createServer((request, response) => {
  if (offer.unreachable) return void request.socket.destroy();
  const { version = appManifest.version, withdrawn, installer } = offer;
  const file = `Velkora-Connect-Setup-${version}.exe`;
  // On other systems than Windows, the updater asks for `latest-linux.yml` and the like.
  const [path = ''] = (request.url ?? '').replace(/latest-\w+/, 'latest').split('?');
  const files: Readonly<Record<string, () => unknown>> = {
    'latest.yml': () => response.end(releaseManifest(version, installer ?? file)),
    [`${version}/latest.yml`]: () => response.end(releaseManifest(withdrawn ? '0.0.1' : version, file)),
    [`${version}/${file}`]: () => (request.method === 'HEAD' ? response.end() : sendInstaller(response)),
  };
  const sendFile = path.startsWith(root.pathname) && files[decodeURI(path.slice(root.pathname.length))];
  if (sendFile) sendFile();
  else response.writeHead(404).end();
});

export const startReleaseHost = async (): Promise<void> =>
  void hosts.set(root.hostname, await listen(server));
