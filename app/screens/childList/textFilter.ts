import { util } from 'vkcore';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import type { ShownRecord } from '../../templates/record.ts';

/** Finds records by any of their texts, including those that the server sends encoded. */
export class TextFilter {
  searchText = '';

  /** Decoded texts. Notes may be long, and each keystroke searches them all. */
  readonly #decodedTexts = new Map<string, string>();

  readonly select = (records: readonly ShownRecord[]): readonly ShownRecord[] => {
    const searchedText = util.foldText(this.searchText.trim());
    if (searchedText === '') return records;
    const includesText = (value: unknown) =>
      typeof value === 'string' &&
      (util.foldSearchedText(value).includes(searchedText) || this.#decode(value).includes(searchedText));
    return records.filter(({ currentValues }) => Object.values(currentValues ?? {}).some(includesText));
  };

  #decode(value: string): string {
    const cachedText = this.#decodedTexts.get(value);
    if (cachedText !== undefined) return cachedText;
    const text = util.foldSearchedText(FormattingService.getInstance().decodeBase64(value));
    this.#decodedTexts.set(value, text);
    return text;
  }
}
