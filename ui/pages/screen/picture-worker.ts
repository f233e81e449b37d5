import { pictureKind } from '#common/pictures.ts';

/** Enlarged as far as that goes, each point of the editor still has one of the picture's. */
const COVERED = { width: 960, height: 480 };

async function open(file: File): Promise<ImageBitmap> {
  if (!pictureKind(new Uint8Array(await file.slice(0, 8).arrayBuffer()))) throw new Error('Not a picture');
  const whole = await createImageBitmap(file);
  const { width, height } = whole;
  const scale = Math.max(COVERED.width / width, COVERED.height / height);
  if (scale >= 1) return whole;
  const resize = { resizeWidth: Math.round(width * scale), resizeHeight: Math.round(height * scale) };
  return createImageBitmap(whole, { ...resize, resizeQuality: 'high' });
}

self.onmessage = ({ data }: MessageEvent<File>) =>
  open(data).then(
    (picture) => self.postMessage(picture, { transfer: [picture] }),
    (error: unknown) => self.postMessage(String(error)),
  );
