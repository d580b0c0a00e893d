import { model, offline } from 'vkcore';
import type { Visit } from '../../shell/router.ts';
import type { FormState } from '../form/parkedForm.ts';

/** A screen as it was left, with all that it takes to open it again. */
export interface LeftScreen extends Omit<Visit, 'id'> {
  /** The record that it was opened for. */
  readonly opener: model.Row | undefined;
  /** Of a screen that comes back to its record by `parkedRow`. */
  readonly form?: { readonly row: model.Row; readonly state: FormState } | undefined;
  /** Whether the user would lose something with it. */
  readonly isUnsaved: boolean;
  /** What the user knows it by. */
  readonly title: string;
}

/** Drafts of other editions can't be opened. To be raised when screens or forms no longer understand what they have left. */
const edition = 1;

interface PackedDraft {
  readonly edition: number;
  readonly title: string;
  /** JSON in which each record stands as its place in the list of them: several screens may share one. */
  readonly screens: string;
  readonly rows: readonly unknown[];
}

const rowMark = '$row';

const isPlain = (value: object) =>
  Array.isArray(value) || [Object.prototype, null].includes(Object.getPrototypeOf(value));

/** What the user has not saved is on the last of the screens, and maybe on those before it, to which it leads back. */
export function packDraft(screens: readonly LeftScreen[]): string {
  const rows: model.Row[] = [];
  const text = JSON.stringify(screens, (_, value: unknown) => {
    if (typeof value !== 'object' || value === null) return value;
    if (value instanceof model.Row) {
      if (!rows.includes(value)) rows.push(value);
      return { [rowMark]: rows.indexOf(value) };
    }
    // What else lives, such as observables, is rebuilt by its screen.
    return isPlain(value) ? value : undefined;
  });
  const title = screens.at(-1)?.title ?? '';
  const packed: PackedDraft = { edition, title, screens: text, rows: rows.map((row) => row.export()) };
  return JSON.stringify(packed);
}

/** What the user is asked by. Undefined for a text that is no draft. */
export function titleOfDraft(text: string): string | undefined {
  try {
    const { title }: Partial<PackedDraft> = JSON.parse(text);
    return typeof title === 'string' ? title : undefined;
  } catch {
    return undefined;
  }
}

/** Undefined for a draft of another edition, and for one with a record of a type that is gone. */
export async function unpackDraft(text: string): Promise<readonly LeftScreen[] | undefined> {
  const packed: PackedDraft = JSON.parse(text);
  if (packed.edition !== edition) return undefined;
  const rows = await Promise.all(packed.rows.map(offline.importRow));
  if (rows.includes(undefined)) return undefined;
  return JSON.parse(packed.screens, (_, value) =>
    typeof value?.[rowMark] === 'number' ? rows[value[rowMark]] : value,
  );
}
