import type { AppointmentRow } from '../../records/list/occurrences.ts';
import { decodeBase64 } from '../../shell/formatting/base64.ts';

/** Long texts come encoded. Shorter ones may look like it by chance, and then mean nothing. */
const encoded = /^[A-Za-z0-9+/\r\n]{2,}={0,2}$/;

const readable = (value: unknown) => {
  if (typeof value !== 'string' || value === '') return [];
  return encoded.test(value) ? [value, decodeBase64(value)] : [value];
};

/** Finds appointments by any of their texts. What it has read of one, it keeps for the next letter. */
export class AppointmentSearch<Row extends AppointmentRow> {
  readonly #texts = new WeakMap<Row, string>();

  /** Declined invitations are left out, whatever is searched for. */
  find(rows: readonly Row[], text: string): readonly Row[] {
    const wanted = text.trim().toLowerCase();
    return rows.filter((row) => row.currentValues.ResponseCode !== 'REJECT' && this.#read(row).includes(wanted));
  }

  #read(row: Row): string {
    const known = this.#texts.get(row);
    if (known !== undefined) return known;
    const text = Object.values(row.currentValues).flatMap(readable).join('\n').toLowerCase();
    this.#texts.set(row, text);
    return text;
  }
}
