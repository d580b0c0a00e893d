interface Position {
  /** Index of the next row to read. */
  offset: number;
  hasMore: boolean;
}

/**
 * Reader of an iteration. Iterations with the same client id share a reader, and the latest iteration determines its
 * position.
 */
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

/** Positions of all iterations that are still in use. */
export class ReaderPositions {
  readonly #readers = new Map<unknown, WeakRef<Reader>>();

  begin(clientId: unknown, offset: number): Reader {
    const position = { offset, hasMore: true };
    const existingReader = this.#readers.get(clientId)?.deref();
    if (existingReader) {
      // Replaces the object, since a late response to the previous iteration still changes the old one.
      existingReader.position = position;
      return existingReader;
    }
    this.#removeUnusedReaders();
    const reader = { position };
    this.#readers.set(clientId, new WeakRef(reader));
    return reader;
  }

  /** Adjusts all positions after rows were removed and added at these indexes. */
  adjust(removed: readonly number[], added: readonly number[]): void {
    for (const reader of this.#readers.values()) {
      const position = reader.deref()?.position;
      if (position) adjust(position, removed, added);
    }
  }

  #removeUnusedReaders(): void {
    for (const [clientId, reader] of this.#readers) if (!reader.deref()) this.#readers.delete(clientId);
  }
}
