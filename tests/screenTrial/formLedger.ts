import type { FormResource } from './formUser.ts';

export type Values = Readonly<Record<string, unknown>>;

/** What became of a press on "Save", as far as the user can know. */
export type Outcome = 'saved' | 'unknown';

export interface LedgerRecord {
  readonly resource: FormResource;
  /** Nobody changes it, and no two records have the same. */
  readonly title: string;
  /** What the server had in the morning. A record that was created since then had nothing. */
  readonly original?: Values | undefined;
}

/** The server keeps these itself, some of them from other records. */
const isKeptByServer = (name: string) =>
  /^(LastUpdate|Formatted|ConflictId|LastContactDate|NumberOfOpen|SumOfOpen|links$)/.test(name);

const show = (value: unknown) => JSON.stringify(value) ?? 'nothing';

/** What a salesperson knows of one record: all that its forms called saved, and what may have arrived besides. */
export class RecordLedger {
  /** By attribute, the values that the server can have in the end. */
  readonly #possible = new Map<string, unknown[]>();
  /** The texts of its new notes. */
  readonly notes = new Map<string, Outcome>();
  #isSurelyThere: boolean;

  constructor(readonly record: LedgerRecord) {
    this.#isSurelyThere = record.original !== undefined;
  }

  note(values: Values, outcome: Outcome): void {
    if (outcome === 'saved') this.#isSurelyThere = true;
    for (const [name, value] of Object.entries(values)) {
      const before = this.#possible.get(name) ?? [this.record.original?.[name]];
      this.#possible.set(name, outcome === 'saved' ? [value] : [...before, value]);
    }
  }

  /** Compares its notes with the texts that the server has. */
  findNoteFaults(found: readonly string[]): readonly string[] {
    return [...this.notes].flatMap(([text, outcome]) => {
      const count = found.filter((each) => each === text).length;
      const isRight = count === 1 || (count === 0 && outcome === 'unknown');
      return isRight ? [] : [`The note "${text}" of ${this.record.title} is there ${count} times`];
    });
  }

  /** Compares it with what the server has under its title. */
  findFaults(found: readonly Values[]): readonly string[] {
    const { resource, title, original } = this.record;
    const name = `${resource} "${title}"`;
    if (found.length > 1) return [`${name} is there ${found.length} times`];
    const [values] = found;
    if (!values) return this.#isSurelyThere ? [`${name} is lost`] : [];
    const wrong = [...this.#possible].filter(([attribute, possible]) => !possible.includes(values[attribute]));
    const untouched = Object.keys(original ?? {}).filter((each) => !this.#possible.has(each) && !isKeptByServer(each));
    return [
      ...wrong.map(([each, possible]) => `${name} has ${each} ${show(values[each])} instead of ${show(possible)}`),
      ...untouched
        .filter((each) => show(values[each]) !== show(original?.[each]))
        .map((each) => `${name} has another ${each}, which nobody touched: ${show(values[each])}`),
    ];
  }
}
