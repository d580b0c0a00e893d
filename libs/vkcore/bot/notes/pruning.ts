import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { isObject } from '../../runtime/isObject.ts';
import type { RecordValues } from '../../util/values.ts';

/** Explains why something is recommended. */
export interface Explainability {
  textTrigger?: string;
  textField?: string;
  key?: unknown;
  resource?: string;
  alias?: string;
}

export interface Reference {
  readonly resource: string;
  readonly key: unknown;
}

/**
 * A suggestion for the user that is sent to the server: a new record, or a link between a contact and another record.
 */
export interface Recommendation {
  readonly resource: string;
  readonly userAction: { readonly type: string; readonly subtype?: string };
  readonly userActionData: RecordValues;
  readonly userActionAdditionalData?: { readonly explainability?: Explainability; readonly followUp?: boolean };
  readonly references?: readonly Reference[];
  readonly context?: unknown;
}

const createTypes = ['CREATE_CONTACT', 'CREATE_TASK', 'CREATE_APPOINTMENT'];

/** Empty for a recommendation that isn't supported. */
export function getRecommendationType({ resource, userAction, userActionData }: Recommendation): string {
  const type = userAction.type.toUpperCase();
  if (type === 'UPDATE' && userAction.subtype) return `UPDATE_${userAction.subtype.toUpperCase()}`;
  const kind = `${type}_${resource === 'contacts' ? 'CONTACT' : userActionData.ActivityFunctionCode}`;
  if (createTypes.includes(kind)) return kind;
  VKCoreLogger.getLogger().warn('Exception in getRecommendationType: Invalid recommendation type found');
  return '';
}

const subjectOf = ({ userActionData }: Recommendation) => String(userActionData.Subject ?? '').trim();

const isFollowUp = ({ userActionAdditionalData }: Recommendation) => userActionAdditionalData?.followUp ?? false;

function peopleOf({ userActionData: { ActivityContact: list } }: Recommendation): string {
  const items: readonly unknown[] = isObject(list) && Array.isArray(list.items) ? list.items : [];
  return items
    .map((item) => String(isObject(item) ? item.ContactId : ''))
    .sort()
    .join();
}

/** A task covers another one if it says at least as much, and isn't due on another day. */
const coversTask = (wide: Recommendation, narrow: Recommendation) => {
  const [wideDate, narrowDate] = [wide.userActionData.DueDate, narrow.userActionData.DueDate];
  return subjectOf(wide).includes(subjectOf(narrow)) && (!narrowDate || wideDate === narrowDate);
};

function coversAppointment(wide: Recommendation, narrow: Recommendation): boolean {
  const [wideStart, narrowStart] = [wide, narrow].map(
    ({ userActionData }) => userActionData.ActivityStartDate ?? undefined,
  );
  if (wideStart !== narrowStart) return false;
  // Without a time, only the people show whether it's the same meeting.
  if (wideStart === undefined && peopleOf(wide) !== peopleOf(narrow)) return false;
  if (isFollowUp(wide) !== isFollowUp(narrow)) return isFollowUp(wide);
  return subjectOf(wide).length >= subjectOf(narrow).length;
}

/** Whether a recommendation contains everything that another one says. */
export function isSuperset(wide: Recommendation, narrow: Recommendation): boolean {
  const type = getRecommendationType(wide);
  if (type !== getRecommendationType(narrow)) return false;
  if (type === 'CREATE_TASK') return coversTask(wide, narrow);
  return type === 'CREATE_APPOINTMENT' && coversAppointment(wide, narrow);
}

/** Whether a recommendation adds nothing to another one. */
export function isDuplicateOrSubset(one: Recommendation, other: Recommendation): boolean {
  if (getRecommendationType(one) !== 'UPDATE_CONTACT_ASSOCIATION') return isSuperset(other, one);
  const textOf = ({ resource, userActionData }: Recommendation) => JSON.stringify([resource, userActionData]);
  return getRecommendationType(other) === 'UPDATE_CONTACT_ASSOCIATION' && textOf(one) === textOf(other);
}

/** Removes recommendations that add nothing to others. */
export function withoutRepeats(recommendations: readonly Recommendation[]): readonly Recommendation[] {
  let kept: readonly Recommendation[] = [];
  for (const next of recommendations) {
    if (kept.some((earlier) => isDuplicateOrSubset(next, earlier))) continue;
    kept = [...kept.filter((earlier) => !isSuperset(next, earlier)), next];
  }
  return kept;
}
