import { FormattingService } from '../../shell/formatting/formattingService.ts';
import type { ShownRecord } from '../../templates/record.ts';

/** Finds records by any of their texts, including those that the server sends encoded. */
export class TextFilter {
  searchText = '';

  /** Decoded texts. Notes may be long, and each keystroke searches them all. */
  readonly #decoded = new Map<string, string>();

  readonly select = (records: readonly ShownRecord[]): readonly ShownRecord[] => {
    const wanted = this.searchText.trim().toLowerCase();
    if (wanted === '') return records;
    const holds = (value: unknown) =>
      typeof value === 'string' && (value.toLowerCase().includes(wanted) || this.#decode(value).includes(wanted));
    return records.filter(({ currentValues }) => Object.values(currentValues ?? {}).some(holds));
  };

  #decode(value: string): string {
    const known = this.#decoded.get(value);
    if (known !== undefined) return known;
    const text = FormattingService.getInstance().decodeBase64(value).toLowerCase();
    this.#decoded.set(value, text);
    return text;
  }
}
