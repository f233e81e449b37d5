/**
 * Runs in the page. Finds the texts that are cut off, in each language. `languages` are the entries of the list of
 * languages. They also work after the list was closed, but the settings, which show the current language, must be open.
 */
export async function findCutTexts(languages: HTMLElement[]): Promise<string[]> {
  const channel = new MessageChannel();
  const nextTask = (): Promise<void> =>
    new Promise((resolve) => {
      channel.port1.onmessage = () => resolve();
      channel.port2.postMessage(0);
    });
  const range = document.createRange();

  /** Shows the page in another language, and waits until its fonts are loaded. */
  async function switchLanguage(entry: HTMLElement): Promise<void> {
    entry.click();
    while (document.querySelector('.chooser')!.textContent!.trim() !== entry.textContent!.trim())
      await nextTask();
    // The browser loads the fonts that it needs only once the texts have been laid out.
    range.selectNodeContents(document.body);
    range.getBoundingClientRect();
    await nextTask();
    await document.fonts.ready;
  }

  /**
   * The area of a text without the space above and below its letters, which may be cut off. Letters are 1 em high.
   * Texts can also run from top to bottom.
   */
  function letterAreaOf(text: Node, { fontSize, writingMode }: CSSStyleDeclaration): DOMRect {
    range.selectNodeContents(text);
    const { x, y, width, height } = range.getBoundingClientRect();
    const line = range.getClientRects()[0]!;
    const isHorizontal = writingMode === 'horizontal-tb';
    const space = Math.max(0, ((isHorizontal ? line.height : line.width) - parseFloat(fontSize)) / 2);
    const [across, down] = isHorizontal ? [0, space] : [space, 0];
    return new DOMRect(x + across, y + down, width - 2 * across, height - 2 * down);
  }

  /** Whether a box may hold more than it shows, as it scrolls. Tiles of the overview must show everything. */
  const canScroll = (box: Element, overflow: string): boolean =>
    /auto|scroll/.test(overflow) && !box.closest('.widget');

  /** Finds the nearest box that is too small for a text. Up to 0.5 px can be caused by rounding. */
  function findTooSmallBox(text: Node): Element | undefined {
    const parent = text.parentElement!;
    const letters = letterAreaOf(text, getComputedStyle(parent));
    let isOwnBox = true;
    for (let box: Element | null = parent; box && box !== document.body; box = box.parentElement) {
      const style = getComputedStyle(box);
      if (/^(inline|contents)$/.test(style.display)) continue;
      // Besides the text's own box, only boxes that cut off their content matter.
      if (isOwnBox || style.overflow !== 'visible') {
        const { left, right, top, bottom } = box.getBoundingClientRect();
        // A long text gets its ellipsis before the padding, so the padding doesn't count as room.
        const [paddingStart, paddingEnd] = isOwnBox
          ? [style.paddingLeft, style.paddingRight].map(parseFloat)
          : [0, 0];
        const overflowX = Math.max(left + paddingStart! - letters.left, letters.right - right + paddingEnd!);
        const overflowY = Math.max(top - letters.top, letters.bottom - bottom);
        if (overflowX > 0.5 && !canScroll(box, style.overflowX)) return box;
        if (overflowY > 0.5 && !canScroll(box, style.overflowY)) return box;
        if (canScroll(box, style.overflow)) return undefined;
      }
      isOwnBox = false;
    }
    return undefined;
  }

  const cutTexts: string[] = [];
  for (const entry of languages) {
    await switchLanguage(entry);
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode;
      const hasLetters = /\p{L}/u.test(text.nodeValue!);
      const isShown = hasLetters && text.parentElement!.checkVisibility();
      const box = isShown && !text.parentElement!.closest('svg') && findTooSmallBox(text);
      if (box) cutTexts.push(`${entry.textContent!.trim()}: ${text.nodeValue!.trim()} (${box.className})`);
    }
  }
  return cutTexts;
}
