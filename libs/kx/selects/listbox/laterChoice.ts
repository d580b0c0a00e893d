import { LatestRequest } from '../../kernel/latestRequest.ts';
import { Logger } from '../../kernel/logger.ts';

interface Field {
  readonly addBusyState: (description: string) => () => void;
  readonly isEditable: () => boolean;
}

/** A choice by the Enter key before the row that matches the typed text has arrived. */
export class LaterChoice {
  readonly #request = new LatestRequest();

  constructor(private readonly field: Field) {}

  /** Call this when the user continues typing, chooses another row, or presses Escape. */
  cancel(): void {
    this.#request.invalidate();
  }

  /** Chooses the match as soon as it arrives. The user may have moved on to the next field by then. */
  async make<Match>(coming: Promise<Match | null | undefined>, choose: (match: Match) => unknown): Promise<void> {
    const isLatest = this.#request.start();
    const release = this.field.addBusyState('the row that matches the text');
    try {
      const match = await coming;
      if (match && isLatest() && this.field.isEditable()) await choose(match);
    } catch (reason) {
      Logger.warn('Select: Failed to find the row that matches the text: %o', reason);
    } finally {
      release();
    }
  }
}
