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
  if (!name)
    return hasDay(request) && hasDay(question)
      ? Object.assign(request.clone(), { method: 'GET', intentType: 'FILTER_SALES_RECORDS', newValueText: undefined })
      : undefined;
  if (other || hasDay(request)) return undefined;
  const { value, resources = [] } = name;
  const next = question.clone();
  Object.assign(next, { subject: undefined, parent: undefined, pronoun: undefined, index: -1 });
  if (question.parentRecordName ?? question.parent)
    return Object.assign(next, { parentRecordName: String(value), parentTypes: resources, otherParents: [] });
  const types = question.subject ? [question.subject._getResourceName()] : question.recordTypes;
  return types.some((type) => resources.includes(type))
    ? Object.assign(next, { recordName: String(value), recordTypes: resources })
    : undefined;
}
