import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';
import { isAnother } from '../language/pronouns.ts';
import { search } from './queries.ts';

const [start, end] = ['ActivityStartDate', 'ActivityEndDate'];
const customerKeys = ['PrimaryContactId', 'AccountId'];

/**
 * Returns the planned appointment with the same customer, or of the same name, that begins when a new one would. People
 * say "meeting with Ronan at 11:45" to see it, or forget that they have added it.
 */
export async function findSameAppointment(newRow: Row, { values }: BotQueryRequest): Promise<Row | undefined> {
  const begin = toInstant(newRow.get(start));
  const isOther = textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isAnother);
  if (newRow._getResourceName() !== 'appointments' || !(begin > 0) || isOther) return undefined;
  const moment = new Date(begin).toISOString();
  const params = [new BotQueryParam(end, 'gt', moment), new BotQueryParam(start, 'lte', moment)];
  const { rows } = await search({ resource: 'appointments', params });
  const key = customerKeys.find((name) => newRow.get(name));
  const subjectOf = (row: Row) => foldText(String(row.get('Subject')));
  return rows.find(
    (row) =>
      toInstant(row.get(start)) === begin &&
      row.get('StatusCode') !== 'CANCELED' &&
      (key ? row.get(key) === newRow.get(key) : subjectOf(row) === subjectOf(newRow)),
  );
}
