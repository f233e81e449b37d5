const BLANKS =
  ' \n\r\t\f\v\0\u00a0\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200a\u200b\u2028\u2029\u3000';

/** Removes blanks and NULs from both ends of a text. Devices fill up their texts with NULs. */
export function trim(text: string): string {
  let start = 0;
  let end = text.length;
  while (start < end && BLANKS.includes(text[start]!)) start++;
  while (end > start && BLANKS.includes(text[end - 1]!)) end--;
  return text.slice(start, end);
}

export const insertStr = (text: string, position: number, insertion: string): string =>
  text.slice(0, position) + insertion + text.slice(position);
