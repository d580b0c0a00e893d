import { askForSize } from '../../collections/common/sizeForm.ts';
import type { TableHost } from '../host.ts';

/** Asks the user for the width of a column. Loaded only when it's needed. */
export function askForWidth({ root, id, translate, columns }: TableHost, column: number, width: number) {
  return askForSize(root, {
    ids: [`${id}_resize_column_width_dialog`, `${id}_resize_column_width_input`],
    title: columns.at(column)?.headerText ?? translate('labelResizeColumn'),
    hint: translate('labelColumnWidth'),
    apply: translate('labelApply'),
    cancel: translate('labelCancel'),
    size: width,
  });
}
