/** Another user's texts begin with this, the user's own with `ownText`. */
export const colleagueText = 'Colleague';
export const ownText = 'Mine';
/** The value on the server when a sequence begins. */
export const original = 'Original';
/** Stands for the value of a record or an item that doesn't exist. */
export const nothing = 'nothing';

const isOfColleague = (text: string) => text.startsWith(colleagueText);
const textsIn = (value: unknown): readonly string[] =>
  [...(JSON.stringify(value) ?? '').matchAll(/"((?:Mine|Colleague|Original)[^"]*)"/g)].map(([, text]) => text ?? '');

/** Returns what the changes write. Without a text, they delete the record or the item. */
function writtenBy(changes: unknown): readonly string[] {
  const texts = textsIn(changes);
  return texts.length > 0 ? texts : [nothing];
}

/**
 * Checks the app's promises for one place, such as a field: nothing that users write there is lost, duplicated or
 * overwritten unseen.
 */
export class Promises {
  /** The user's texts, in the order in which they were saved. */
  readonly #saved: string[] = [];
  readonly #withdrawn = new Set<string>();
  /** Other users' texts that the user had seen when typing a text, by this text. */
  readonly #seen = new Map<string, Set<string>>();
  /** All values that the server ever had. */
  readonly #stored: string[] = [];
  /** The user's texts that the app has reported as lost to another user's. */
  readonly #reported = new Set<string>();
  readonly #broken = new Set<string>();
  /** True after the user has taken back a deletion that the server has already done. The device can't know that. */
  #isDeletionLate = false;
  /** The app has reported that the record no longer exists. */
  #isReportedGone = false;

  constructor(
    start: string,
    /** Whether the company lets the last write win. */
    private readonly lastWins: boolean,
  ) {
    this.#stored.push(start);
  }

  get broken(): readonly string[] {
    return [...this.#broken];
  }

  get stored(): readonly string[] {
    return this.#stored;
  }

  /** The value that the user expects. */
  get #wanted(): string {
    return this.#saved.findLast((text) => !this.#withdrawn.has(text)) ?? this.#stored[0] ?? nothing;
  }

  /** The user replaces the value that the form shows. */
  type(text: string, shown: string): void {
    this.#seen.set(text, new Set([...(this.#seen.get(shown) ?? []), ...(isOfColleague(shown) ? [shown] : [])]));
  }

  save(text: string): void {
    this.#saved.push(text);
  }

  /** The user discards pending changes that contain these values. */
  withdraw(changes: unknown, isDeletion: boolean): void {
    // A new record that never reached the server wasn't deleted there.
    if (isDeletion && this.#stored.length > 1 && this.#stored.at(-1) === nothing) {
      this.#isDeletionLate = true;
      return;
    }
    const texts = (isDeletion ? [nothing] : textsIn(changes)).filter((text) => this.#saved.includes(text));
    // To discard a new record, the app deletes it on the server. If this deletion is discarded too, the record stays.
    if (texts.length === 0 && isDeletion) this.#withdrawn.clear();
    for (const text of texts) this.#withdrawn.add(text);
  }

  /**
   * The app reports that another user's values replace the user's, or asks which ones to keep. For a deletion, `theirs`
   * is the whole record.
   */
  report(mine: unknown, theirs: unknown): void {
    const values = textsIn(theirs);
    for (const text of writtenBy(mine)) {
      const isUnseen = values.some((value) => isOfColleague(value) && !this.#seen.get(text)?.has(value));
      if (isUnseen) this.#reported.add(text);
      else this.#broken.add(`"${text}" conflicts with ${JSON.stringify(theirs)}, which the user wrote or has seen`);
    }
  }

  /** The user keeps their own values, including later ones, although another user has changed them. */
  insist(mine: unknown, theirs: unknown): void {
    const texts = writtenBy(mine);
    const first = this.#saved.findIndex((text) => texts.includes(text));
    for (const text of first < 0 ? texts : [...texts, ...this.#saved.slice(first)]) {
      this.#seen.set(text, new Set([...(this.#seen.get(text) ?? []), ...textsIn(theirs)]));
      this.#reported.delete(text);
    }
  }

  /** The app reports that it can't save a change, because the record was deleted. */
  reportGone(): void {
    this.#isReportedGone = true;
  }

  /** The server has stored another value. */
  store(value: string, isByPhone: boolean): void {
    const before = this.#stored.at(-1) ?? nothing;
    if (value === before) return;
    if (isByPhone) this.#judgeWrite(before, value);
    this.#stored.push(value);
  }

  #judgeWrite(before: string, value: string): void {
    if (!isOfColleague(before) || this.#seen.get(value)?.has(before)) return;
    const isRepeated = value !== nothing && this.#stored.includes(value);
    if (!this.lastWins || isRepeated) {
      this.#broken.add(`"${value}" replaced "${before}", which the user hasn't seen${isRepeated ? ', again' : ''}`);
    }
  }

  /** The app shows this value as the current one. */
  show(value: string, where: string): void {
    const wanted = this.#wanted;
    if (value === wanted || isOfColleague(value) || this.#reported.has(wanted) || this.#isDeletionLate) return;
    // Changes of the user may still be on their way to the server.
    if (this.#withdrawn.size > 0 && this.#stored.at(-1) === value) return;
    this.#broken.add(`${where} shows "${value}" after the user has saved "${wanted}"`);
  }

  /** Judges the server's values after everything was sent. There must be only one. */
  end(values: readonly string[]): void {
    if (values.length > 1) this.#broken.add(`Exists ${values.length} times: ${values.join(', ')}`);
    const value = values[0] ?? nothing;
    const wanted = this.#wanted;
    if (value === wanted || (value === nothing && this.#isReportedGone)) return;
    if (this.#withdrawn.has(value)) {
      this.#broken.add(`"${value}" was discarded, but is on the server`);
      return;
    }
    const arrival = this.#stored.indexOf(wanted);
    const isOverwritten = arrival >= 0 && this.#stored.slice(arrival + 1).some(isOfColleague);
    if (isOfColleague(value) ? isOverwritten || this.#reported.has(wanted) : this.#reported.has(nothing)) return;
    this.#broken.add(`"${wanted}" is lost: the server has "${value}"`);
  }
}
