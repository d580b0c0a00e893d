import { observable, unwrap } from 'kxs/kxobservable';
import { isEmpty, type Values } from '../../../templates/record.ts';
import type { Objective, ObjectiveDeleteDetail } from './objectiveTypes.ts';

/** Entry of the list of values. Stores the selection itself, since entries in the store are frozen. */
export class CodeRow {
  readonly isSelected = observable(false);

  constructor(private readonly entry: Values) {}

  get text(): string {
    return String(this.entry.Meaning ?? '');
  }

  get code(): unknown {
    return this.entry.LookupCode;
  }

  get key(): ObjectiveDeleteDetail['itemKey'] {
    return { name: 'ObjectiveCode', value: this.code };
  }

  matches({ tertiaryItem }: Objective): boolean {
    if (!tertiaryItem) return false;
    const code = unwrap(tertiaryItem.rawValue);
    return unwrap(tertiaryItem.value) === this.entry.Meaning || (!isEmpty(code) && code === this.code);
  }
}

/** One of the record's objectives. */
export class ObjectiveRow {
  readonly isSelected = true;
  readonly isEditing = observable(false);
  /** The user's text, until the host passes the item again. */
  readonly #typedText = observable<string | undefined>(undefined);

  constructor(readonly objective: Objective) {}

  get isCustom(): boolean {
    return isEmpty(unwrap(this.objective.tertiaryItem?.value));
  }

  get text(): string {
    const { primaryItem, tertiaryItem } = this.objective;
    return this.#typedText.value ?? String(unwrap(primaryItem?.value) || unwrap(tertiaryItem?.value) || '');
  }

  get isCompleted(): boolean {
    return unwrap(this.objective.secondaryItem?.value) === true;
  }

  get key(): ObjectiveDeleteDetail['itemKey'] {
    return this.objective.itemKey ?? { name: 'ObjectiveFreefmtText', value: this.text };
  }

  rename(text: string): void {
    this.#typedText.value = text;
  }

  markCompleted(): void {
    const completed = this.objective.secondaryItem?.value;
    if (!completed) return;
    completed.value = true;
    // By default, values of items notify their listeners only after a pause.
    completed.notifyNow();
  }

  discardTypedText(): void {
    this.#typedText.value = undefined;
  }
}

export type Row = CodeRow | ObjectiveRow;

/**
 * Adds a cache to `make`, so that the same source always gets the same row. The row's elements then stay on the page,
 * and the user doesn't lose the focus or a tap in progress.
 */
export function cacheRows<Source extends object, Made>(make: (source: Source) => Made): (source: Source) => Made {
  const rows = new WeakMap<Source, Made>();
  return (source) => {
    const row = rows.get(source) ?? make(source);
    rows.set(source, row);
    return row;
  };
}
