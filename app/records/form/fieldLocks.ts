import { Observable } from 'kxs/kxobservable';
import { expression as expressions, type model } from 'vkcore';
import type { FormField } from '../../layout/layoutField.ts';

/** The record or child item that fields edit. */
interface Target {
  readonly row: model.Row;
  readonly values: model.Row['currentValues'];
  readonly childName?: string | undefined;
}

/** Returns the attribute that a field writes. Selectors are named after the displayed text, but write a key. */
const keyOf = ({ selectorReadOnly, props, name }: FormField) =>
  (selectorReadOnly instanceof Observable && props.fieldMapping?.[0]?.sourceKey) || name;

const switchOf = ({ selectorReadOnly, readonly }: FormField): Observable<boolean> =>
  selectorReadOnly instanceof Observable ? selectorReadOnly : readonly;

/** Whether the company's definition forbids changing the field of this record or item. */
export function isLocked(field: FormField, { row, values, childName }: Target): boolean {
  const { typeDefinition } = row.getDefinition();
  const type = childName ? typeDefinition.children.get(childName) : typeDefinition;
  const expression = type?.attributes.get(keyOf(field))?.getUpdatableExpression();
  return expression ? !expressions.allowsEditing(expression, row, values) : false;
}

/**
 * Makes fields read-only while the company's definition forbids changes, for example to the revenue of a closed deal.
 * The app doesn't send such changes to the server.
 */
export class FieldLocks {
  readonly #locked = new Set<FormField>();

  /** Call this after every change to the record. */
  update(fields: readonly FormField[], target: Target): void {
    for (const field of fields) {
      const isReadOnly = switchOf(field);
      const shouldLock = isLocked(field, target);
      if (shouldLock && !isReadOnly.peek()) {
        isReadOnly.value = true;
        this.#locked.add(field);
      } else if (!shouldLock && this.#locked.delete(field)) {
        isReadOnly.value = false;
      }
    }
  }

  /** Unlocks all fields. Call this before other code changes which fields are read-only. */
  release(): void {
    for (const field of this.#locked) switchOf(field).value = false;
    this.#locked.clear();
  }
}
