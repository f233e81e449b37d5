import { pictureKind } from '#common/pictures.ts';

/** Enlarged as far as that goes, each point of the editor still has one of the picture's. */
const COVERED = { width: 960, height: 480 };

async function open(bytes: Uint8Array<ArrayBuffer>): Promise<ImageBitmap> {
  if (!pictureKind(bytes)) throw new Error('Not a picture');
  const whole = await createImageBitmap(new Blob([bytes]));
  const { width, height } = whole;
  const scale = Math.max(COVERED.width / width, COVERED.height / height);
  if (scale >= 1) return whole;
  const resize = { resizeWidth: Math.round(width * scale), resizeHeight: Math.round(height * scale) };
  return createImageBitmap(whole, { ...resize, resizeQuality: 'high' });
}

self.onmessage = ({ data }: MessageEvent<Uint8Array<ArrayBuffer>>) =>
  open(data).then(
    (picture) => self.postMessage(picture, { transfer: [picture] }),
    (error: unknown) => self.postMessage(String(error)),
  );
