import { model, offline } from 'vkcore';
import type { Visit } from '../../shell/router.ts';
import type { AssistantHandover } from '../../templates/suggestions/assistantHandover.ts';
import type { FormState } from '../form/parkedForm.ts';
import type { PickedFor } from '../saving/returnedRecords.ts';

/** A screen as the user left it, with everything that is needed to open it again. */
export interface DraftScreen extends Omit<Visit, 'id'> {
  /** Record for which the screen was opened. */
  readonly opener: model.Row | undefined;
  /** Only for forms, which get their record back from `parkedRow`. */
  readonly form?: { readonly row: model.Row; readonly state: FormState } | undefined;
  /** The record as the running save writes it. Undefined if no save is running, and for screens with a `form`. */
  readonly written?: model.Row | undefined;
  /** Only for pickers. The form of a new record for the picker follows it. */
  readonly pickedFor?: PickedFor | undefined;
  /** Only for forms that the assistant has opened, because it expects to hear whether they are saved. */
  readonly assistantForm?: Pick<AssistantHandover, 'type' | 'resource' | 'child'> | undefined;
  /** Whether the user would lose unsaved input with the screen. */
  readonly isUnsaved: boolean;
  /** Title by which the user can recognize the screen. */
  readonly title: string;
}

/** Version of the format. Increase it when screens or forms can no longer read older drafts, which are then ignored. */
const edition = 1;

interface PackedDraft {
  readonly edition: number;
  readonly title: string;
  /** JSON in which indexes into `rows` replace the records, since several screens may share a record. */
  readonly screens: string;
  readonly rows: readonly unknown[];
}

const rowIndexKey = '$row';

const isPlainObject = (value: object) =>
  Array.isArray(value) || [Object.prototype, null].includes(Object.getPrototypeOf(value));

/** Converts screens to text, in the order in which they were opened. The draft gets the title of the last one. */
export function packDraft(screens: readonly DraftScreen[]): string {
  const rows: model.Row[] = [];
  const text = JSON.stringify(screens, (_, value: unknown) => {
    if (typeof value !== 'object' || value === null) return value;
    if (value instanceof model.Row) {
      if (!rows.includes(value)) rows.push(value);
      return { [rowIndexKey]: rows.indexOf(value) };
    }
    // Other objects, such as observables, are created again by their screen.
    return isPlainObject(value) ? value : undefined;
  });
  const title = screens.at(-1)?.title ?? '';
  const packed: PackedDraft = { edition, title, screens: text, rows: rows.map((row) => row.export()) };
  return JSON.stringify(packed);
}

/** Returns the title that is shown when the user is asked about the draft. Undefined if the text isn't a draft. */
export function titleOfDraft(text: string): string | undefined {
  try {
    const { title }: Partial<PackedDraft> = JSON.parse(text);
    return typeof title === 'string' ? title : undefined;
  } catch {
    return undefined;
  }
}

/** Undefined for a draft of another version, and for one with a record whose type no longer exists. */
export async function unpackDraft(text: string): Promise<readonly DraftScreen[] | undefined> {
  const packed: PackedDraft = JSON.parse(text);
  if (packed.edition !== edition) return undefined;
  const sharedObjects = new Map<string, unknown>();
  const rows = await Promise.all(packed.rows.map((row) => offline.importRow(row, sharedObjects)));
  if (rows.includes(undefined)) return undefined;
  return JSON.parse(packed.screens, (_, value) =>
    typeof value?.[rowIndexKey] === 'number' ? rows[value[rowIndexKey]] : value,
  );
}
