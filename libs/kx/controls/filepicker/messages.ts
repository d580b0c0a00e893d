/*
 * Turns a choice of files into an error for the user, with its text taken from the translations.
 * The number of files is checked before their types, so one message at most comes back.
 */
import { Translations } from '../../kernel/l10n/translations.ts';
import { type AcceptList, type FileDescription, findRejectedTypes } from './accept.ts';
import type { FilePickerMessage } from './options.ts';

export const translate = (key: string, parameters: object = {}): string =>
  Translations.getTranslatedString(`kx-kxFilePicker.${key}`, parameters);

const error = (summary: string): FilePickerMessage => ({ severity: 'error', summary });

/** Says why files can't be taken; empty when they can. */
export function findFaults(
  files: Iterable<FileDescription>,
  { accept, isSingle }: { readonly accept: AcceptList; readonly isSingle: boolean },
): readonly FilePickerMessage[] {
  if (isSingle && [...files].length > 1) return [error(translate('tooManyFiles'))];
  const types = findRejectedTypes(accept, files).map((type) => type ?? translate('unknownFileType'));
  // Nameless types were replaced above, so undefined here can only mean that the list of rejected
  // types is empty.
  const [fileType] = types;
  if (fileType === undefined) return [];
  if (types.length === 1) return [error(translate('singleFileTypeUploadError', { fileType }))];
  const fileTypes = types.join(Translations.getTranslatedString('kx-converter.plural-separator'));
  return [error(translate('multipleFileTypeUploadError', { fileTypes }))];
}
