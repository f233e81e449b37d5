import { createHash } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import { sleep } from '#common/times.ts';
import { appManifest } from '#main/support/manifest.ts';
import { makerConstants } from '#main/support/maker-constants.ts';
import { localAddresses } from '../desktop/net.ts';
import { listen } from '../local-server.ts';

/** The release that the maker's release host offers, and what goes wrong when the program downloads it. */
export interface ReleaseOffer {
  /** By default, the version that is running. */
  version?: string;
  notes?: string;
  /** The installer's content differs from its published digest. */
  damaged?: boolean;
  /** One of `endings`. By default, the download succeeds. */
  ending?: string;
  /** The release was withdrawn after it had been announced. */
  withdrawn?: boolean;
  /** The host closes each connection without a response. */
  unreachable?: boolean;
  /** The installer's name in `latest.yml`, or its address. By default, the right name. */
  installer?: string;
}

/** How a download can fail halfway: the connection breaks, or stays open without more data. */
export const endings = ['breaks', 'stalls'];

/** The installer is sent slowly, so that the program can show a progress. */
const CHUNK_COUNT = 20;
/** In ms. */
const CHUNK_INTERVAL = 50;
const publishedInstaller = Buffer.alloc(2_000_000, 'installer ');
const damagedInstaller = Buffer.alloc(publishedInstaller.length, 'something ');
/** The published digest of the installer. The damaged installer has another digest, so the program must refuse it. */
const sha512 = createHash('sha512').update(publishedInstaller).digest('base64');

const releaseFolder = new URL(makerConstants.releaseHost);
let offer: ReleaseOffer = {};

export function offerRelease(newOffer: ReleaseOffer): void {
  offer = newOffer;
}

/** Returns the content of `latest.yml`, by which the program learns of a release. JSON is also valid YAML. */
const releaseMetadata = (version: string, installerName: string): string =>
  JSON.stringify({
    version,
    releaseNotes: offer.notes,
    path: installerName,
    sha512,
    files: [{ url: installerName, sha512, size: publishedInstaller.length }],
  });

/** Sends the installer in chunks, or only the first half of it if the download has to fail. */
async function sendInstaller(response: ServerResponse): Promise<void> {
  const content = offer.damaged ? damagedInstaller : publishedInstaller;
  const chunkSize = Math.ceil(content.length / CHUNK_COUNT);
  response.writeHead(200, { 'Content-Length': content.length });
  for (let chunk = 0; chunk < CHUNK_COUNT; chunk++) {
    const mustFailNow = offer.ending !== undefined && chunk >= CHUNK_COUNT / 2;
    if (mustFailNow) {
      // Otherwise, the download stalls: the connection stays open.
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
  const installerFile = `Velkora-Connect-Setup-${version}.exe`;
  // On other systems than Windows, the updater asks for files such as `latest-linux.yml`.
  const [path = ''] = (request.url ?? '').replace(/latest-\w+/, 'latest').split('?');
  /** The functions that send the host's files, by the paths of these files. Each version has a folder. */
  const senders: Readonly<Record<string, () => unknown>> = {
    'latest.yml': () => response.end(releaseMetadata(version, installer ?? installerFile)),
    // The folder of a withdrawn release names another version.
    [`${version}/latest.yml`]: () =>
      response.end(releaseMetadata(withdrawn ? '0.0.1' : version, installerFile)),
    [`${version}/${installerFile}`]: () =>
      request.method === 'HEAD' ? response.end() : sendInstaller(response),
  };
  const isInReleaseFolder = path.startsWith(releaseFolder.pathname);
  const sendFile = isInReleaseFolder && senders[decodeURI(path.slice(releaseFolder.pathname.length))];
  if (sendFile) sendFile();
  else response.writeHead(404).end();
});

/** Starts the simulated host. The program reaches it at the address of the real one. */
export async function startReleaseHost(): Promise<void> {
  localAddresses.set(releaseFolder.hostname, await listen(server));
}
