const types = ['image/png', 'image/jpeg', 'image/bmp', 'image/x-ms-bmp'];
const name = /\.(png|jpe?g|bmp)$/i;
/** Reads a file beside the window, which a large photo would hold up. Rejects for what is no such picture. */
export function openPicture(file: File): Promise<ImageBitmap> {
  if (!types.includes(file.type.toLowerCase()) && !name.test(file.name))
    return Promise.reject(new Error(`Not a picture: ${file.name}`));
  const worker = new Worker(new URL('./picture-worker.ts', import.meta.url), { type: 'module' });
  return new Promise<ImageBitmap>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<ImageBitmap | string>) =>
      typeof data === 'string' ? reject(new Error(data)) : resolve(data);
    worker.onerror = reject;
    worker.postMessage(file);
  }).finally(() => worker.terminate());
}

/** For pictures of the program, which are small. */
export async function loadPicture(src: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = src;
  await image.decode();
  return image;
}
