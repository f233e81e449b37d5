import { onMessage, post } from './connection.ts';
import { paths } from './messages.ts';

/** Whether the program must allow the next navigation. False if the program or the bench itself has started it. */
let needsPermission = true;

function goTo(url: string): void {
  needsPermission = false;
  location.replace(url);
}

/** Replaces the page by one that only shows this reason. So the page's unload handlers run, and its scripts end. */
function unload(reason: string): void {
  const page = `<title>${reason}</title><meta name="color-scheme" content="dark">${reason}`;
  goTo(URL.createObjectURL(new Blob([page], { type: 'text/html;charset=utf-8' })));
}

onMessage('unload', unload);
onMessage('navigate', goTo);

/**
 * Asks the program whether the page may navigate to an address. Blocks the page until the program has answered, as a
 * navigation can't be prevented after its event.
 */
function isAllowed(url: string): boolean {
  const request = new XMLHttpRequest();
  request.open('POST', paths.navigation, false);
  request.send(url);
  return request.status < 400;
}

navigation.addEventListener('navigate', (event) => {
  const { destination, cancelable, navigationType, downloadRequest } = event;
  const staysOnPage = destination.sameDocument || navigationType === 'reload' || downloadRequest !== null;
  if (!needsPermission || !cancelable || staysOnPage) return;
  if (!isAllowed(destination.url)) event.preventDefault();
});
navigation.addEventListener('currententrychange', () => post('address', location.href));
post('address', location.href);

// The program decides about new windows, and opens the address.
window.open = (url = '') => {
  post('open', new URL(url, location.href).href);
  return null;
};
addEventListener('click', (event) => {
  const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement);
  const opensNewWindow = link?.href && /^_blank$/i.test(link.target);
  if (event.defaultPrevented || !opensNewWindow) return;
  event.preventDefault();
  post('open', link.href);
});

addEventListener('load', () => post('loaded'));
