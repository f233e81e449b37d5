/**
 * Runs in the page: which texts can't be read to their end, in each language. Takes the entries of the list of
 * languages, which work also after it has closed, and the settings that show the current one must be open.
 */
export async function cutTexts(languages: HTMLElement[]): Promise<string[]> {
  const channel = new MessageChannel();
  const nextTask = (): Promise<void> =>
    new Promise((resolve) => {
      channel.port1.onmessage = () => resolve();
      channel.port2.postMessage(0);
    });
  const range = document.createRange();

  async function speak(entry: HTMLElement): Promise<void> {
    entry.click();
    while (document.querySelector('.chooser')!.textContent!.trim() !== entry.textContent!.trim())
      await nextTask();
    // The letters that are needed are only known once they have been laid out.
    range.selectNodeContents(document.body);
    range.getBoundingClientRect();
    await nextTask();
    await document.fonts.ready;
  }

  /** Letters take 1 em of a line. The rest is air, which may lie outside a box, or be cut. */
  function lettersOf(text: Node, { fontSize, writingMode }: CSSStyleDeclaration): DOMRect {
    range.selectNodeContents(text);
    const { x, y, width, height } = range.getBoundingClientRect();
    const line = range.getClientRects()[0]!;
    const isLevel = writingMode === 'horizontal-tb';
    const air = Math.max(0, ((isLevel ? line.height : line.width) - parseFloat(fontSize)) / 2);
    const [across, down] = isLevel ? [0, air] : [air, 0];
    return new DOMRect(x + across, y + down, width - 2 * across, height - 2 * down);
  }

  /** An area that scrolls may hold more than it shows, but a tile of the overview shows all at once. */
  const scrolls = (box: Element, overflow: string): boolean =>
    /auto|scroll/.test(overflow) && !box.closest('.widget');

  /** The nearest box that the text sticks out of, by more than rounding. */
  function tooSmallFor(text: Node): Element | undefined {
    const holder = text.parentElement!;
    const letters = lettersOf(text, getComputedStyle(holder));
    let isFirst = true;
    for (let box: Element | null = holder; box && box !== document.body; box = box.parentElement) {
      const style = getComputedStyle(box);
      if (/^(inline|contents)$/.test(style.display)) continue;
      if (isFirst || style.overflow !== 'visible') {
        const { left, right, top, bottom } = box.getBoundingClientRect();
        // An ellipsis comes before the air at the edge.
        const [start, end] = isFirst ? [style.paddingLeft, style.paddingRight].map(parseFloat) : [0, 0];
        const beside = Math.max(left + start! - letters.left, letters.right - right + end!);
        const below = Math.max(top - letters.top, letters.bottom - bottom);
        if (beside > 0.5 && !scrolls(box, style.overflowX)) return box;
        if (below > 0.5 && !scrolls(box, style.overflowY)) return box;
        if (scrolls(box, style.overflow)) return undefined;
      }
      isFirst = false;
    }
    return undefined;
  }

  const cut: string[] = [];
  for (const entry of languages) {
    await speak(entry);
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode;
      const isSeen = /\p{L}/u.test(text.nodeValue!) && text.parentElement!.checkVisibility();
      const box = isSeen && !text.parentElement!.closest('svg') && tooSmallFor(text);
      if (box) cut.push(`${entry.textContent!.trim()}: ${text.nodeValue!.trim()} (${box.className})`);
    }
  }
  return cut;
}
