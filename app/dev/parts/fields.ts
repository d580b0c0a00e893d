/*
 * Shows a form whose fields are empty, filled, marked as invalid, read-only or multi-line. The
 * single-line ones come from labelledInput, of which only the outer field element is used, and
 * some pass through a helper that adds an icon. The multi-line field is put together here around a
 * textarea.
 */
import type { IconName } from '../../icons/names.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/**
 * Changes the field that it gets and returns the same element, so that a call can wrap a field
 * right in the argument list.
 */
function withIcon(field: HTMLElement, icon: IconName): HTMLElement {
  field.append(make('span', { className: 'vkm-icon', ariaHidden: 'true' }, icon));
  return field;
}

export const piece: Piece = {
  title: 'Fields',
  render(host) {
    const comments = make('textarea', { className: 'vkm-field-value', placeholder: ' ', rows: 2 });
    // A textarea has no value attribute in HTML, so its text is set as a property.
    comments.value = 'Aoife wants the night shift to keep running during the swap.';
    host.append(
      make(
        'div',
        { className: 'workbench-form' },
        labelledInput('Industry').field,
        labelledInput('Name', 'Freezer retrofit, Mallow plant').field,
        withIcon(labelledInput('Account', 'Ballymore Creamery').field, 'chevron_right'),
        withIcon(labelledInput('Stage', 'Proposal').field, 'caret_down'),
        withIcon(labelledInput('Phone', '021 55', { type: 'tel', ariaInvalid: 'true' }).field, 'error_s'),
        make('p', { className: 'vkm-field-help' }, 'Number is too short'),
        labelledInput('Account number', 'C-20417', { readOnly: true }).field,
        make('label', { className: 'vkm-field' }, make('span', { className: 'vkm-field-label' }, 'Comments'), comments),
      ),
    );
  },
};
