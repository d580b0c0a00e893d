interface Position {
  /** Of the next row to read. */
  offset: number;
  hasMore: boolean;
}

/** A reader that iterates. Iterations under the same id share it, and the last one that began decides where it is. */
export interface Reader {
  position: Position;
}

function adjust(position: Position, removed: readonly number[], added: readonly number[]): void {
  const { offset } = position;
  position.offset -= removed.filter((index) => index < offset).length;
  for (const index of added) {
    if (index < position.offset) position.offset++;
    else position.hasMore = true;
  }
}

/** Where each iteration is, as long as somebody holds it. */
export class ReaderPositions {
  readonly #readers = new Map<unknown, WeakRef<Reader>>();

  begin(clientId: unknown, offset: number): Reader {
    const position = { offset, hasMore: true };
    const known = this.#readers.get(clientId)?.deref();
    if (known) {
      // A new record: an answer that is still to come moves the old one.
      known.position = position;
      return known;
    }
    this.#forgetLost();
    const reader = { position };
    this.#readers.set(clientId, new WeakRef(reader));
    return reader;
  }

  /** After rows have gone from the first places and others have come to the second ones. */
  adjust(removed: readonly number[], added: readonly number[]): void {
    for (const reader of this.#readers.values()) {
      const position = reader.deref()?.position;
      if (position) adjust(position, removed, added);
    }
  }

  #forgetLost(): void {
    for (const [clientId, reader] of this.#readers) if (!reader.deref()) this.#readers.delete(clientId);
  }
}
