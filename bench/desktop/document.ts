import { paths } from './page/messages.ts';

const inAttribute = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;');

/**
 * Puts the preload script before everything else. The page's policy comes after it, because a preload script is
 * not bound by it.
 */
export function prepareDocument(html: string, policy?: string): string {
  const meta = policy && `<meta http-equiv="Content-Security-Policy" content="${inAttribute(policy)}">`;
  const added = `<script src="${paths.preload}"></script>${meta ?? ''}`;
  const start = /<head(?:\s[^>]*)?>/i.exec(html) ?? /^\s*<!doctype[^>]*>/i.exec(html);
  const end = start ? start.index + start[0].length : 0;
  return html.slice(0, end) + added + html.slice(end);
}
