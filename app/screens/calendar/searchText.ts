import type { AppointmentRow } from '../../records/list/occurrences.ts';
import { decodeBase64 } from '../../shell/formatting/base64.ts';

/** Long texts are encoded. Shorter ones may look encoded by chance, and then decode to nonsense. */
const encoded = /^[A-Za-z0-9+/\r\n]{2,}={0,2}$/;

const readable = (value: unknown) => {
  if (typeof value !== 'string' || value === '') return [];
  return encoded.test(value) ? [value, decodeBase64(value)] : [value];
};

/** Finds appointments by any of their texts. Caches these texts for the next keystroke. */
export class AppointmentSearch<Row extends AppointmentRow> {
  readonly #texts = new WeakMap<Row, string>();

  /** Always leaves out declined invitations. */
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
