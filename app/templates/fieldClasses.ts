/*
 * Sets the label, value and icon classes of a field from the conditional styles whose expressions
 * hold for its record. A field for which no styles are found keeps the classes it has.
 */
import { type ConditionalStyle, findFieldStyle } from '../layout/fieldStyles.ts';
import type { FilledField } from '../layout/layoutField.ts';
import { isTrueFor } from '../layout/layoutSource.ts';
import type { FieldSource } from './fieldSource.ts';
import { write } from './liveValue.ts';

type ClassName = 'labelClass' | 'valueClass' | 'iconClass';

const joinClasses = (styles: readonly ConditionalStyle[], name: ClassName) =>
  styles.flatMap((style) => style[name] ?? []).join(' ');

/** Gives a field the look that its record calls for. */
export function writeClasses(field: FilledField, { objectType, childName, row, values }: FieldSource): void {
  // Fields of a child collection are looked up by both names, joined with a point.
  const styles = findFieldStyle(objectType, childName ? `${childName}.${field.name}` : field.name)?.styles;
  if (!styles) return;
  const isTrue = isTrueFor(row, childName ? values : undefined);
  const inForce = styles.filter(
    ({ expression, labelClass, valueClass, iconClass }) =>
      (labelClass || valueClass || iconClass) && isTrue(expression),
  );
  // Written even if no style is in force, because the empty text then clears classes that applied
  // before.
  field.labelClasses = write(field.labelClasses, joinClasses(inForce, 'labelClass'));
  field.valueClasses = write(field.valueClasses, joinClasses(inForce, 'valueClass'));
  field.iconClasses = write(field.iconClasses, joinClasses(inForce, 'iconClass'));
}
