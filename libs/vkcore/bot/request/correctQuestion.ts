import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { valuesOf } from '../language/entities.ts';

const { DATE_ENTITY, DURATION_ENTITY } = BotEntity;

const hasDay = ({ values }: BotQueryRequest): boolean => valuesOf(values, DATE_ENTITY, DURATION_ENTITY).length > 0;

/**
 * Returns the request that users mean when they correct their last question, and not a record: after "what's Gerard's
 * mobile", "no, Ana Popescu" asks for hers, and after "appointments on Monday", "sorry, Tuesday" shows another day.
 * Undefined for other sentences. "No, Tuesday" does change a record that was shown without a day.
 */
export function correctQuestion(request: BotQueryRequest): BotQueryRequest | undefined {
  const { method, pronoun, resource, changedField, index, recordName, parentRecordName, mentionedNames } = request;
  const contexts = BotContextManager.getInstance();
  const lists = BotMultiRowContextHandler.getInstance();
  const context = lists.emptyContext ?? (contexts.isCurrent ? contexts.getContext() : lists.getContext());
  const isChange = pronoun ?? resource ?? changedField ?? recordName ?? parentRecordName;
  if (method !== 'UPDATE' || isChange || index >= 0 || contexts.isJustSaved || context?.request.method !== 'GET')
    return undefined;
  const question = context.request;
  const [name, other] = mentionedNames;
  const condition = Object.assign(request.clone(), {
    method: 'GET',
    intentType: 'FILTER_SALES_RECORDS',
    newValueText: undefined,
  });
  if (!name) return hasDay(request) && hasDay(question) ? condition : undefined;
  if (other || hasDay(request)) return undefined;
  const { value, resources = [] } = name;
  const correctName = { recordName: String(value), recordTypes: resources };
  const types = question.subject ? [question.subject._getResourceName()] : question.recordTypes;
  if (types.some((type) => resources.includes(type))) {
    const noReference = { subject: undefined, parent: undefined, pronoun: undefined, index: -1 };
    return Object.assign(question.clone(), noReference, correctName);
  }
  return Object.assign(condition, correctName);
}
