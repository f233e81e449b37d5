import { onMessage, post } from './connection.ts';
import { paths } from './messages.ts';

/** What the program itself sets off is not asked about. */
let isAsked = true;

function goTo(url: string): void {
  isAsked = false;
  location.replace(url);
}

/** The document really ends, as in a window that closes: its own handlers run and nothing of it stays alive. */
function leave(reason: string): void {
  const page = `<title>${reason}</title><meta name="color-scheme" content="dark">${reason}`;
  goTo(URL.createObjectURL(new Blob([page], { type: 'text/html;charset=utf-8' })));
}

onMessage('leave', leave);
onMessage('navigate', goTo);

/** The event must wait for the program's answer before it may pass, so this blocks the page. */
function isAllowed(url: string): boolean {
  const request = new XMLHttpRequest();
  request.open('POST', paths.navigation, false);
  request.send(url);
  return request.status < 400;
}

navigation.addEventListener('navigate', (event) => {
  const { destination, cancelable, navigationType, downloadRequest } = event;
  const stays = destination.sameDocument || navigationType === 'reload' || downloadRequest !== null;
  if (isAsked && cancelable && !stays && !isAllowed(destination.url)) event.preventDefault();
});
navigation.addEventListener('currententrychange', () => post('address', location.href));
post('address', location.href);

// A new window is the program's to allow, and never one of this browser's.
window.open = (url = '') => {
  post('open', new URL(url, location.href).href);
  return null;
};
addEventListener('click', (event) => {
  const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement);
  if (event.defaultPrevented || !link?.href || !/^_blank$/i.test(link.target)) return;
  event.preventDefault();
  post('open', link.href);
});

addEventListener('load', () => post('loaded'));
