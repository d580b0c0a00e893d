import { observable, unwrap } from 'kxs/kxobservable';
import { say } from '../../i18n/formatting.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import { isYes } from '../../shell/formatting/formattingService.ts';
import { isEmpty } from '../record.ts';

const isFlag = ({ displayType }: LayoutField): boolean => unwrap(displayType) === 'boolean';

/** Whether it is a flag that says no. */
export const isOff = (field: LayoutField): boolean =>
  isFlag(field) && !isEmpty(unwrap(field.rawValue)) && !isYes(unwrap(field.rawValue));

/**
 * A flag as a page's facts show it at the moment, with yes or no. The cards of facts leave out flags that are not set, and
 * then nobody can tell "no" from what was never asked.
 */
export function answerFlag(field: LayoutField): LayoutField {
  const [held, shown] = [unwrap(field.rawValue), unwrap(field.value)];
  if (!isFlag(field) || isEmpty(held)) return field;
  // A list of values has words of its own for the two.
  const text = shown === held ? say(isYes(held) ? 'labels.YES' : 'labels.NO') : shown;
  const answer = observable<unknown>(text);
  return { ...field, type: 'string', displayType: observable('text'), rawDisplayType: 'text', value: answer };
}
