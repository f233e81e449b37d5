/** Makes random choices. The same seed always leads to the same choices. */
export class Random {
  #last: number;

  constructor(seed: number) {
    this.#last = (seed * 48_271 + 1) % 2_147_483_647;
  }

  /** An integer from 0 to `limit` - 1. */
  below(limit: number): number {
    this.#last = (this.#last * 16_807) % 2_147_483_647;
    return this.#last % limit;
  }

  pick<Item>(items: readonly Item[]): Item {
    return items[this.below(items.length)]!;
  }

  boolean(): boolean {
    return this.below(2) === 0;
  }

  /** A list with up to `maxLength` items. */
  listOf<Item>(maxLength: number, makeItem: () => Item): Item[] {
    return Array.from({ length: this.below(maxLength + 1) }, makeItem);
  }
}
