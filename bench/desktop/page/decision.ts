import { paths, type Decision } from './messages.ts';

/** An event must wait for the program's answer before it may pass, so this blocks the page. */
export function isPrevented(decision: Decision): boolean {
  const request = new XMLHttpRequest();
  request.open('POST', paths.decision, false);
  try {
    request.send(JSON.stringify(decision));
    return request.status === 200 && JSON.parse(request.responseText).isPrevented;
  } catch {
    return false;
  }
}
