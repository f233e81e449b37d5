import { EveryOutPacketLength } from './protocol/commands.ts';

/** Bytes at their place in an image. */
export interface Patch {
  readonly offset: number;
  readonly bytes: readonly number[];
}

/** A value, or a piece of a long one. */
interface Piece extends Patch {
  /** Where the value begins. */
  readonly value: number;
}

/** Values on their way to the controller. */
export interface Change {
  pieces: readonly Piece[];
}

/** More than this never arrives at once. */
const LONGEST = EveryOutPacketLength;

const endOf = ({ offset, bytes }: Patch): number => offset + bytes.length;

/** What an image or a part of one has in the place of this part. */
const inPlace = ({ offset, bytes }: Patch, image: readonly number[], from = 0): readonly number[] =>
  image.slice(offset - from, offset - from + bytes.length);

const isSame = (a: readonly number[], b: readonly number[]): boolean =>
  a.every((byte, index) => byte === b[index]);

/** As many of these pieces, from the first on, as fit into one report without anything between them. */
export function firstRun(pieces: readonly Piece[]): Piece[] {
  const [first] = pieces;
  const end = pieces.findIndex(
    (piece, index) =>
      (index && endOf(pieces[index - 1]!) !== piece.offset) || endOf(piece) - first!.offset > LONGEST,
  );
  return pieces.slice(0, end < 0 ? pieces.length : end);
}

export const joined = (run: readonly Patch[]): Patch => ({
  offset: run[0]!.offset,
  bytes: run.flatMap(({ bytes }) => bytes),
});

/** What a controller keeps in one slot, as far as it is known, and the changes that are on their way there. */
export class SlotImage {
  readonly #changes = new Set<Change>();
  /** Places that may have changed unnoticed. */
  readonly #doubtful = new Set<number>();

  constructor(
    private readonly held: number[],
    /** Of the values, one after the other. */
    private readonly lengths: readonly number[],
  ) {}

  /** As the controller holds it once all changes have arrived. */
  get current(): number[] {
    const image = [...this.held];
    for (const { pieces } of this.#changes)
      for (const { offset, bytes } of pieces) image.splice(offset, bytes.length, ...bytes);
    return image;
  }

  get changes(): Change[] {
    return [...this.#changes];
  }

  /**
   * Begins the change that makes this of the image. Older ones no longer bring the values that it sets otherwise. With
   * an image that is `other` in all that it sets, it relies neither on them, which may still be refused, nor on what is
   * known: a controller that was away can hold something else by now.
   */
  change(image: readonly number[], other?: readonly number[]): Change {
    const pieces = this.#piecesOf(image);
    const newIn = (before: readonly number[]): Set<number> =>
      new Set(
        pieces.filter((piece) => !isSame(piece.bytes, inPlace(piece, before))).map(({ value }) => value),
      );
    const values = newIn(this.current);
    for (const older of this.#changes) drop(older, values);
    if (other) for (const before of [this.held, other]) for (const value of newIn(before)) values.add(value);
    const change = { pieces: pieces.filter(({ value }) => values.has(value)) };
    this.#changes.add(change);
    return change;
  }

  /** What has not arrived by now never will. */
  end(change: Change): void {
    this.#changes.delete(change);
  }

  /** Something was sent there, and nobody knows whether it arrived. */
  doubt({ offset, bytes }: Patch): void {
    for (const index of bytes.keys()) this.#doubtful.add(offset + index);
  }

  /** These pieces of a change have arrived. */
  take(change: Change, taken: readonly Piece[]): void {
    for (const piece of taken) this.#hold(piece);
    change.pieces = change.pieces.filter((piece) => !taken.includes(piece));
  }

  /**
   * The controller was asked what it holds there. Where that has changed, the player has set a value on the
   * controller that is newer than these changes.
   */
  learn(found: Patch, changes: readonly Change[]): void {
    const isNews = (byte: number, index: number): boolean =>
      byte !== this.held[found.offset + index] && !this.#doubtful.has(found.offset + index);
    const places = found.bytes.flatMap((byte, index) => (isNews(byte, index) ? [found.offset + index] : []));
    const isHit = (piece: Patch): boolean =>
      places.some((place) => place >= piece.offset && place < endOf(piece));
    const values = new Set(
      this.#piecesOf(this.held)
        .filter(isHit)
        .map(({ value }) => value),
    );
    for (const change of changes) drop(change, values);
    this.#hold(found);
  }

  /** The controller was asked what it holds after these pieces had been sent. */
  check(change: Change, sent: readonly Piece[], { offset, bytes }: Patch): void {
    this.take(
      change,
      sent.filter((piece) => isSame(piece.bytes, inPlace(piece, bytes, offset))),
    );
    this.learn({ offset, bytes }, [change]);
  }

  #hold({ offset, bytes }: Patch): void {
    this.held.splice(offset, bytes.length, ...bytes);
    for (const index of bytes.keys()) this.#doubtful.delete(offset + index);
  }

  #piecesOf(image: readonly number[]): Piece[] {
    let value = 0;
    return this.lengths.flatMap((length) => {
      const begin = value;
      value += length;
      return Array.from({ length: Math.ceil(length / LONGEST) }, (_, index) => {
        const offset = begin + index * LONGEST;
        return { value: begin, offset, bytes: image.slice(offset, Math.min(offset + LONGEST, value)) };
      });
    });
  }
}

function drop(change: Change, values: ReadonlySet<number>): void {
  change.pieces = change.pieces.filter(({ value }) => !values.has(value));
}
