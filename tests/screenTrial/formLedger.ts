import type { FormResource } from './formUser.ts';

export type Values = Readonly<Record<string, unknown>>;

/** The outcome of a save, as far as the user knows. */
export type Outcome = 'saved' | 'unknown';

export interface LedgerRecord {
  readonly resource: FormResource;
  /** Never changes, and is unique. */
  readonly title: string;
  /** The values on the server when the trial started. Undefined for a record created since then. */
  readonly original?: Values | undefined;
}

/** Attributes that the server sets itself, some of them from other records. */
const isSetByServer = (name: string) =>
  /^(LastUpdate|Formatted|ConflictId|LastContactDate|NumberOfOpen|SumOfOpen|links$)/.test(name);

const show = (value: unknown) => JSON.stringify(value) ?? 'nothing';

/**
 * The salesperson's knowledge of a record: everything that forms reported as saved, and what may also have been saved.
 */
export class RecordLedger {
  /** The values that the server may have at the end, by attribute. */
  readonly #possibleValues = new Map<string, unknown[]>();
  /** The outcome for each new note, by text. */
  readonly notes = new Map<string, Outcome>();
  #mustExist: boolean;

  constructor(readonly record: LedgerRecord) {
    this.#mustExist = record.original !== undefined;
  }

  recordSave(values: Values, outcome: Outcome): void {
    if (outcome === 'saved') this.#mustExist = true;
    for (const [name, value] of Object.entries(values)) {
      const before = this.#possibleValues.get(name) ?? [this.record.original?.[name]];
      this.#possibleValues.set(name, outcome === 'saved' ? [value] : [...before, value]);
    }
  }

  /** Compares the notes with the texts on the server, and describes the differences. */
  findNoteFaults(found: readonly string[]): readonly string[] {
    return [...this.notes].flatMap(([text, outcome]) => {
      const count = found.filter((each) => each === text).length;
      const isRight = count === 1 || (count === 0 && outcome === 'unknown');
      return isRight ? [] : [`The note "${text}" of ${this.record.title} exists ${count} times`];
    });
  }

  /** Compares the record with those that the server has under its title, and describes the differences. */
  findFaults(found: readonly Values[]): readonly string[] {
    const { resource, title, original } = this.record;
    const name = `${resource} "${title}"`;
    if (found.length > 1) return [`${name} exists ${found.length} times`];
    const [values] = found;
    if (!values) return this.#mustExist ? [`${name} is lost`] : [];
    const wrongValues = [...this.#possibleValues].filter(
      ([attribute, possible]) => !possible.includes(values[attribute]),
    );
    const unchangedNames = Object.keys(original ?? {}).filter(
      (each) => !this.#possibleValues.has(each) && !isSetByServer(each),
    );
    return [
      ...wrongValues.map(
        ([each, possible]) => `${name} has ${each} ${show(values[each])} instead of ${show(possible)}`,
      ),
      ...unchangedNames
        .filter((each) => show(values[each]) !== show(original?.[each]))
        .map((each) => `${name} has a different ${each}, which nobody changed: ${show(values[each])}`),
    ];
  }
}
