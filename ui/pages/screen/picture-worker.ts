import { pictureKind } from '#common/pictures.ts';

/**
 * Larger pictures are scaled down until they just cover this size. That is enough for the editor, which is 320 × 160 px
 * large and enlarges pictures up to three times.
 */
const MAX_SIZE = { width: 960, height: 480 };

async function decode(bytes: Uint8Array<ArrayBuffer>): Promise<ImageBitmap> {
  if (!pictureKind(bytes)) throw new Error('Not a picture');
  const fullPicture = await createImageBitmap(new Blob([bytes]));
  const { width, height } = fullPicture;
  const scale = Math.max(MAX_SIZE.width / width, MAX_SIZE.height / height);
  if (scale >= 1) return fullPicture;
  const resize = { resizeWidth: Math.round(width * scale), resizeHeight: Math.round(height * scale) };
  return createImageBitmap(fullPicture, { ...resize, resizeQuality: 'high' });
}

self.onmessage = ({ data }: MessageEvent<Uint8Array<ArrayBuffer>>) =>
  decode(data).then(
    (picture) => self.postMessage(picture, { transfer: [picture] }),
    (error: unknown) => self.postMessage(String(error)),
  );
