import type { model } from 'vkcore';
import { nothing, original } from './promises.ts';

type Values = Readonly<Record<string, unknown>>;

/** Something that both users change. */
export interface Place {
  /** The record on the server at first. Undefined if the user creates it. */
  readonly record: Values | undefined;
  /** Returns the place's value as the form shows it. */
  read(row: model.Row): string;
  write(row: model.Row, text: string): void;
  /** Returns all values of this place on the server. There's more than one if something was duplicated. */
  find(record: Values): readonly string[];
  /** Returns the request with which another user changes the place. Undefined if it doesn't exist on the server. */
  change(
    record: Values,
    text: string,
  ): { readonly method?: 'POST'; readonly path: string; readonly values: Values } | undefined;
  /**
   * Returns the other user's latest text, which a deletion of the record would remove. In places with this method, the
   * user deletes the record instead of changing it again.
   */
  findDeletedText?(record: Values): string | undefined;
}

const fieldPlace = (name: string): Omit<Place, 'record'> => ({
  read: (row) => String(row.get(name) ?? nothing),
  write: (row, text) => row.put(name, text),
  find: (record) => [String(record[name] ?? nothing)],
  change: (_, text) => ({ path: '', values: { [name]: text } }),
});

const notesOf = ({ Note }: Values): readonly Values[] => Object(Note).items ?? [];

const notePlace: Omit<Place, 'record'> = {
  read: (row) => String(row.getChildRow('Note', 0)?.NoteTxt ?? nothing),
  write(row, text) {
    const index = row.getChildRowCount('Note') > 0 ? 0 : row.addNewChildRow('Note');
    Object.assign(row.getChildRow('Note', index) ?? {}, { NoteTxt: text });
  },
  find: (record) => notesOf(record).map(({ NoteTxt }) => String(NoteTxt)),
  change(record, text) {
    const [note] = notesOf(record);
    return note && { path: `/child/Note/${note.NoteId}`, values: { NoteTxt: text } };
  },
};

const OrganizationName = 'Ballymore Creamery';

const phone = fieldPlace('PhoneNumber');

/** The user changes a field, and deletes the record. The other user adds notes. */
const deletedPlace: Place = {
  ...phone,
  record: { OrganizationName, PhoneNumber: original },
  change: (_, text) => ({ method: 'POST', path: '/child/Note', values: { NoteTxt: text } }),
  findDeletedText: (record) =>
    notesOf(record)
      .map(({ NoteTxt }) => String(NoteTxt))
      .at(-1),
};

export const places = {
  field: { ...fieldPlace('PhoneNumber'), record: { OrganizationName, PhoneNumber: original } },
  note: { ...notePlace, record: { OrganizationName, Note: [{ NoteTxt: original }] } },
  'new note': { ...notePlace, record: { OrganizationName } },
  'new record': { ...fieldPlace('OrganizationName'), record: undefined },
  'deleted record': deletedPlace,
} satisfies Readonly<Record<string, Place>>;

export type PlaceName = keyof typeof places;
