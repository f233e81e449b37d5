import { onMessage, post } from './connection.ts';
import { paths } from './messages.ts';

/** False once the program itself has started a navigation, which needs no permission. */
let needsPermission = true;

function goTo(url: string): void {
  needsPermission = false;
  location.replace(url);
}

/**
 * Replaces the document by one that only shows the reason. So its unload handlers run, and no part of it stays alive.
 */
function leave(reason: string): void {
  const page = `<title>${reason}</title><meta name="color-scheme" content="dark">${reason}`;
  goTo(URL.createObjectURL(new Blob([page], { type: 'text/html;charset=utf-8' })));
}

onMessage('leave', leave);
onMessage('navigate', goTo);

/**
 * Asks the program whether the page may navigate to an address. The request is synchronous, because the event can only
 * be cancelled before its handler returns.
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
  if (needsPermission && cancelable && !staysOnPage && !isAllowed(destination.url)) event.preventDefault();
});
navigation.addEventListener('currententrychange', () => post('address', location.href));
post('address', location.href);

// The program decides about new windows, and opens them itself.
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
