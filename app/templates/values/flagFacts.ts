import { observable, unwrap } from 'kxs/kxobservable';
import { say } from '../../i18n/formatting.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import { isYes } from '../../shell/formatting/formattingService.ts';
import { isEmpty } from '../record.ts';

const isFlag = ({ displayType }: LayoutField): boolean => unwrap(displayType) === 'boolean';

/** Whether the field is a flag with the value "no". */
export const isFlagOff = (field: LayoutField): boolean =>
  isFlag(field) && !isEmpty(unwrap(field.rawValue)) && !isYes(unwrap(field.rawValue));

/**
 * Returns a copy of the field that shows a flag's current value as "yes" or "no". Otherwise, lists of fields would
 * leave out flags that are off, and users couldn't tell "no" from a missing answer.
 */
export function showFlagAsText(field: LayoutField): LayoutField {
  const [rawValue, shown] = [unwrap(field.rawValue), unwrap(field.value)];
  if (!isFlag(field) || isEmpty(rawValue)) return field;
  // Lists of values have their own texts for yes and no.
  const text = shown === rawValue ? say(isYes(rawValue) ? 'labels.YES' : 'labels.NO') : shown;
  const answer = observable<unknown>(text);
  return { ...field, type: 'string', displayType: observable('text'), rawDisplayType: 'text', value: answer };
}
