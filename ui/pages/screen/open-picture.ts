/**
 * Reads a picture file in a worker, as decoding a large photo would block the page. `file` is empty afterwards, as its
 * bytes move to the worker. Rejects if the file is no picture.
 */
export function decodePicture(file: Uint8Array<ArrayBuffer>): Promise<ImageBitmap> {
  const worker = new Worker(new URL('./picture-worker.ts', import.meta.url), { type: 'module' });
  const picture = new Promise<ImageBitmap>((resolve, reject) => {
    // The worker answers with the picture, or with the text of an error.
    worker.onmessage = ({ data: answer }: MessageEvent<ImageBitmap | string>) =>
      typeof answer === 'string' ? reject(new Error(answer)) : resolve(answer);
    worker.onerror = reject;
    // The second argument moves the bytes instead of copying them.
    worker.postMessage(file, [file.buffer]);
  });
  return picture.finally(() => worker.terminate());
}

/** Loads a small picture, such as a preset, which needs no worker. */
export async function loadPicture(src: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = src;
  await image.decode();
  return image;
}
