import { onMessage, post } from './connection.ts';

const isAllowed = async (name: string): Promise<boolean> => {
  const { state } = await navigator.permissions.query({ name: name as PermissionName });
  return state === 'granted';
};

/** The program reads its clipboard at once, so what was copied elsewhere has to be there before it asks. */
async function fetchCopied(): Promise<void> {
  if (document.hasFocus() && (await isAllowed('clipboard-read')))
    post('copied', await navigator.clipboard.readText());
}
const refresh = (): void => void fetchCopied().catch(() => undefined);

addEventListener('focus', refresh);
addEventListener('copy', () => setTimeout(refresh));
addEventListener('cut', () => setTimeout(refresh));

onMessage('copy', (text) => {
  if (document.hasFocus()) navigator.clipboard.writeText(text).catch(() => undefined);
});
