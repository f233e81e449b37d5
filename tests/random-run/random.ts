/** Gives the same choices for the same seed. */
export class Random {
  #last: number;

  constructor(seed: number) {
    this.#last = (seed * 48_271 + 1) % 2_147_483_647;
  }

  below(count: number): number {
    this.#last = (this.#last * 16_807) % 2_147_483_647;
    return this.#last % count;
  }

  of<Item>(items: readonly Item[]): Item {
    return items[this.below(items.length)]!;
  }

  isHeads(): boolean {
    return this.below(2) === 0;
  }

  listOf<Item>(most: number, item: () => Item): Item[] {
    return Array.from({ length: this.below(most + 1) }, item);
  }
}
