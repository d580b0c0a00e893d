import { FormattingService } from '../../shell/formatting/formattingService.ts';
import type { ShownRecord } from '../../templates/record.ts';

/** Finds records by any of their texts, including those that the server sends encoded. */
export class TextFilter {
  searchText = '';

  /** Decoded texts. Notes may be long, and each keystroke searches them all. */
  readonly #decodedTexts = new Map<string, string>();

  readonly select = (records: readonly ShownRecord[]): readonly ShownRecord[] => {
    const lowerCaseText = this.searchText.trim().toLowerCase();
    if (lowerCaseText === '') return records;
    const includesText = (value: unknown) =>
      typeof value === 'string' &&
      (value.toLowerCase().includes(lowerCaseText) || this.#decode(value).includes(lowerCaseText));
    return records.filter(({ currentValues }) => Object.values(currentValues ?? {}).some(includesText));
  };

  #decode(value: string): string {
    const cachedText = this.#decodedTexts.get(value);
    if (cachedText !== undefined) return cachedText;
    const text = FormattingService.getInstance().decodeBase64(value).toLowerCase();
    this.#decodedTexts.set(value, text);
    return text;
  }
}
