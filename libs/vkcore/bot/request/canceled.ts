import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { Mentions } from '../context/mentions.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';
import { isPlural } from '../language/pronouns.ts';
import { isOf } from './currentCustomer.ts';
import { getSelectedRow } from './references.ts';
import { canHaveRelated, fetchPlanned } from './related.ts';

const APPOINTMENTS = 'appointments';

/** Whether somebody else has canceled an appointment, as in "she cancelled" and "Ronan can't make it". */
const isCanceledByOther = ({ method, resource, values, params }: BotQueryRequest): boolean =>
  method === 'UPDATE' &&
  resource === APPOINTMENTS &&
  params.length === 0 &&
  textsOf(values, BotEntity.CANCELED_ENTITY).includes('byOther');

/** Returns the appointments of the conversation that can still be canceled. The latest is the first. */
const getCancelable = (): readonly Row[] =>
  Mentions.getInstance().records.filter(
    (row) =>
      row._getResourceName() === APPOINTMENTS &&
      row.get('StatusCode') !== 'CANCELED' &&
      toInstant(row.get('ActivityEndDate')) > Date.now(),
  );

/** After a visit to a company without a contact, "she cancelled" is about this visit, and not about another one with her. */
export async function findCanceledVisit(request: BotQueryRequest): Promise<Row | undefined> {
  const company = request.parent?.get('AccountName');
  const latest = isCanceledByOther(request) && company ? getCancelable().find((row) => isOf(row, company)) : undefined;
  return latest && !(await canHaveRelated('contacts', latest)) ? latest : undefined;
}

/**
 * After a reminder to call Lucia, or a new team lunch, "they cancelled" can be about any appointment. Returns those that came
 * up before, which the user probably means. Undefined if one of them is with the customer of the reminder. After a call to
 * Lucia, it's only clear if an appointment with her company came up.
 */
export async function findCanceledByAnybody(request: BotQueryRequest): Promise<readonly Row[] | undefined> {
  const selected = getSelectedRow();
  if (!isCanceledByOther(request) || !selected) return undefined;
  const type = selected._getResourceName();
  const company = selected.get('AccountName');
  const planned = getCancelable();
  if (type === APPOINTMENTS) return !company && planned.length > 1 ? planned : undefined;
  if (!company || planned.some((row) => isOf(row, company))) return undefined;
  if (type === 'tasks') return planned;
  const isTalk = isPlural(request.pronoun) && (type === 'callReports' || type === 'contacts');
  return isTalk ? [...planned, ...(await fetchPlanned(selected)).rows] : undefined;
}
