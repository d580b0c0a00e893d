import { Observable } from 'kxs/kxobservable';
import { expression as expressions, type model } from 'vkcore';
import type { FormField } from '../../layout/layoutField.ts';

/** The record or child item that fields edit. */
interface Target {
  readonly row: model.Row;
  readonly values: model.Row['currentValues'];
  readonly childName?: string | undefined;
}

/** A selector is named after the text that it shows, but writes a key. */
const keyOf = ({ selectorReadOnly, props, name }: FormField) =>
  (selectorReadOnly instanceof Observable && props.fieldMapping?.[0]?.sourceKey) || name;

const switchOf = ({ selectorReadOnly, readonly }: FormField): Observable<boolean> =>
  selectorReadOnly instanceof Observable ? selectorReadOnly : readonly;

/**
 * Locks fields while the company's definition doesn't allow to change them, such as the revenue of a closed deal. The
 * server would never receive these changes.
 */
export class FieldLocks {
  readonly #locked = new Set<FormField>();

  /** Call this after every change to the record. */
  update(fields: readonly FormField[], { row, values, childName }: Target): void {
    const { typeDefinition } = row.getDefinition();
    const type = childName ? typeDefinition.children.get(childName) : typeDefinition;
    for (const field of fields) {
      const expression = type?.attributes.get(keyOf(field))?.getUpdatableExpression();
      if (!expression) continue;
      const isLocked = !expressions.allowsEditing(expression, row, values);
      const isReadOnly = switchOf(field);
      if (isLocked && !isReadOnly.peek()) {
        isReadOnly.value = true;
        this.#locked.add(field);
      } else if (!isLocked && this.#locked.delete(field)) {
        isReadOnly.value = false;
      }
    }
  }

  /** Call this before anything else sets whether fields are read-only. */
  release(): void {
    for (const field of this.#locked) switchOf(field).value = false;
    this.#locked.clear();
  }
}
