import { pictureKind } from '#common/pictures.ts';

/** In px. The editor shows a picture at 320 × 160 px, and enlarges it up to three times. */
const NEEDED_SIZE = { width: 960, height: 480 };

/** Reads a picture, and shrinks it as far as it still covers `NEEDED_SIZE`. Throws if the file is no picture. */
async function decode(file: Uint8Array<ArrayBuffer>): Promise<ImageBitmap> {
  // The browser could also read other formats, which the program doesn't support.
  if (!pictureKind(file)) throw new Error('Not a picture');
  const fullPicture = await createImageBitmap(new Blob([file]));
  const { width, height } = fullPicture;
  const scale = Math.max(NEEDED_SIZE.width / width, NEEDED_SIZE.height / height);
  if (scale >= 1) return fullPicture;
  return createImageBitmap(fullPicture, {
    resizeWidth: Math.round(width * scale),
    resizeHeight: Math.round(height * scale),
    resizeQuality: 'high',
  });
}

self.onmessage = ({ data: file }: MessageEvent<Uint8Array<ArrayBuffer>>) =>
  decode(file).then(
    (picture) => self.postMessage(picture, { transfer: [picture] }),
    (error: unknown) => self.postMessage(String(error)),
  );
