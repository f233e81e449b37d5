import { onMessage, post } from './connection.ts';

const isAllowed = async (name: string): Promise<boolean> => {
  const { state } = await navigator.permissions.query({ name: name as PermissionName });
  return state === 'granted';
};

/**
 * Sends the system's clipboard to the program. The program reads its clipboard synchronously, so it must know the
 * content beforehand.
 */
async function sendClipboard(): Promise<void> {
  if (document.hasFocus() && (await isAllowed('clipboard-read')))
    post('copied', await navigator.clipboard.readText());
}
const updateProgram = (): void => void sendClipboard().catch(() => undefined);

addEventListener('focus', updateProgram);
addEventListener('copy', () => setTimeout(updateProgram));
addEventListener('cut', () => setTimeout(updateProgram));

onMessage('copy', (text) => {
  if (document.hasFocus()) navigator.clipboard.writeText(text).catch(() => undefined);
});
