import { util } from 'vkcore';
import { decodeBase64 } from '../../shell/formatting/base64.ts';
import type { AppointmentRow } from '../../templates/plannedSeries.ts';

/** Long texts are encoded. Short ones may look encoded by chance, so the original text is searched, too. */
const encodedPattern = /^[A-Za-z0-9+/\r\n]{2,}={0,2}$/;

const toReadableTexts = (value: unknown) => {
  if (typeof value !== 'string' || value === '') return [];
  return encodedPattern.test(value) ? [value, decodeBase64(value)] : [value];
};

/** Finds appointments by any of their texts. Caches these texts for the next keystroke. */
export class AppointmentSearch<Row extends AppointmentRow> {
  readonly #texts = new WeakMap<Row, string>();

  /** Always leaves out declined invitations. */
  find(rows: readonly Row[], text: string): readonly Row[] {
    const searchedText = util.foldText(text.trim());
    return rows.filter(
      (row) => row.currentValues.ResponseCode !== 'REJECT' && this.#getSearchableText(row).includes(searchedText),
    );
  }

  #getSearchableText(row: Row): string {
    const cachedText = this.#texts.get(row);
    if (cachedText !== undefined) return cachedText;
    const text = util.foldSearchedText(Object.values(row.currentValues).flatMap(toReadableTexts).join('\n'));
    this.#texts.set(row, text);
    return text;
  }
}
