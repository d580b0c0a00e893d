import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import { __GetWidgetConstructor } from '../../widget/componentAccess.ts';

/** Detail of the event that a grid or table fires when the user ends editing. */
export interface EditEndDetail {
  readonly cellContext?: { readonly parentElement: Element };
  readonly rowContext?: { readonly parentElement: Element };
  readonly cancelEdit?: boolean;
}

/** Resets a field if editing was canceled, or else validates it. Returns whether editing may end. */
function endEdit(element: Element, isCancelled: boolean | undefined): boolean {
  const callMethod = __GetWidgetConstructor(element);
  callMethod?.(isCancelled ? 'reset' : 'validate');
  return isCancelled === true || callMethod?.('isValid') !== false;
}

/** Keeps a cell in edit mode while its field is invalid. */
function basicHandleEditEnd(event: CustomEvent<EditEndDetail>, detail?: EditEndDetail): void {
  const { cellContext, cancelEdit } = detail?.cellContext ? detail : event.detail;
  const field = cellContext?.parentElement.querySelector('.kx-component-initnode');
  if (field && !endEdit(field, cancelEdit)) event.preventDefault();
}

/**
 * Returns whether all fields of the row are valid. A field that throws an error counts as valid, so that the next ones
 * are still validated.
 */
function basicHandleRowEditEnd(event: CustomEvent<EditEndDetail>, detail?: EditEndDetail): boolean {
  const { rowContext, cancelEdit } = detail?.rowContext ? detail : event.detail;
  const fields = rowContext?.parentElement.querySelectorAll('.kx-component-initnode') ?? [];
  return [...fields].every((field) => {
    try {
      return endEdit(field, cancelEdit);
    } catch {
      return true;
    }
  });
}

export const DataCollectionEditUtils = { basicHandleEditEnd, basicHandleRowEditEnd } as const;

_registerLegacyNamespaceProp('DataCollectionEditUtils', DataCollectionEditUtils);
