import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { fillFromRequest } from '../conversation/create/fillRecord.ts';
import { capitalize } from '../conversation/create/readValue.ts';
import { selectEntities, textsOf, valuesOf, withoutDays } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { getImpliedParams, meetsImplied } from '../language/params.ts';
import { isDefinite } from '../language/pronouns.ts';
import { isConversationCreateEnabled } from '../language/switches.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { CONTACTS, choose, type Question } from './chooseRecord.ts';
import { setCreateOrEditUserActions } from './forms.ts';
import { createRowWithoutContext } from './newRow.ts';
import { askForRecord } from './prompts.ts';
import { getLatestRows } from './references.ts';
import { findReportedVisits } from './reportedVisit.ts';
import { onlyRow, toPage } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

export const REPORTS = 'callReports';

/** After a call or message, a report is about that, unless the user has talked to somebody else. */
export function addReportedAction(request: BotQueryRequest): void {
  const { parentRecordName, pronoun, parent } = request;
  const contexts = BotContextManager.getInstance();
  const { action, text, subject } = contexts.getContext()?.response.deviceAction ?? {};
  const isCalled = action === 'CALL' && parent?.getUniqueKey() === contexts.getContextRow()?.getUniqueKey();
  if ((parentRecordName ?? pronoun) && !isCalled) return;
  request.reportedAction = action;
  request.reportedTime = action ? contexts.currentSince : undefined;
  request.text ??= text ?? subject;
}

/**
 * After a task to return Gerard's call, "I've called him back" completes this task. Returns the task, and turns the
 * request into that change. With details, such as what Gerard has said, it remains a report.
 */
export async function findReturnedCall(request: BotQueryRequest, owner: Row | undefined): Promise<Row | undefined> {
  const { values, text, reportedAction } = request;
  const details = [BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY, BotEntity.TIME_ENTITY];
  const hasDetails = text !== undefined || reportedAction !== undefined || valuesOf(values, ...details).length > 0;
  if (!owner || hasDetails || !textsOf(values, BotEntity.STOPWORDS_ENTITY).includes('back')) return undefined;
  const resource = 'tasks';
  const open = await getImpliedParams(resource, []);
  const [task, other] = getLatestRows().filter(
    (row) =>
      row._getResourceName() === resource &&
      meetsImplied(row, open) &&
      row.get('PrimaryContactId') === owner.getPrimaryKeyValue() &&
      /\b(?:call|phone|ring)\b/i.test(row.getPrimaryDisplayAttributeName()),
  );
  if (!task || (other && other.getUniqueKey() !== task.getUniqueKey())) return undefined;
  const entityName = BotEntity.COMPLETED_ENTITY;
  const match = { entityName, value: 'completed', originalString: 'back', beginOffset: 0, endOffset: 4 };
  Object.assign(request, {
    method: 'UPDATE',
    resource,
    subject: task,
    values: { [entityName]: ['completed'], fullEntityMatches: { [entityName]: [match] } },
    newValueText: 'back',
  });
  return task;
}

/**
 * Opens the form for a report on an appointment. The app fills it like a report that users open from the appointment.
 * Since it gets the same subject and type, the user's own text is its description.
 */
async function reportOn(appointment: Row, request: BotQueryRequest, result: BotQueryResult): Promise<BotQueryResult> {
  const { resource = '', text } = request;
  const blank = await createRowWithoutContext(resource, request);
  const row = blank.copy();
  // The appointment says more about the time than "this morning" or "no answer".
  const spoken = selectEntities(withoutDays(request.values), ({ entityName }) => entityName !== BotEntity.SHIFT_ENTITY);
  await fillFromRequest(row, Object.assign(request.clone(), { text: undefined, values: spoken }));
  const [subject, type, description] = await Promise.all(
    ['Subject', 'Type', 'Description'].map(async (word) => resolveAttribute(word, resource, await loadEntityMap())),
  );
  const values = Object.entries(row.currentValues).filter(
    ([name, value]) => value !== blank.get(name) && name !== subject && name !== type,
  );
  setCreateOrEditUserActions('CREATE', resource, result);
  const reportValues = {
    ...Object.fromEntries(values),
    ...(text && description && { [description]: capitalize(text) }),
  };
  if (result.userAction) Object.assign(result.userAction, { reportValues });
  result.resource = resource;
  result.setRows(resource, onlyRow(appointment));
  return result;
}

/**
 * Reports on the appointment that "log the visit" means. Asks which one it is, or with whom. Undefined if the report is
 * about a meeting that wasn't planned.
 */
export async function reportOnVisit(task: SearchTask, owner: Row | undefined): Question {
  const { request, answer, result } = task;
  const opensForm = !isConversationCreateEnabled(REPORTS);
  if (owner && opensForm && owner._getResourceName() === 'appointments') return reportOn(owner, request, result);
  const visits = opensForm && !request.reportedAction ? await findReportedVisits({ request, answer }, owner) : [];
  const [visit, otherVisit] = visits;
  if (visit && !otherVisit) return reportOn(visit, request, result);
  if (owner) return undefined;
  const question = visit && choose(task, toPage(visits), 'parent');
  if (question) return question;
  // After a refused request to call somebody, "log that call" is about a person whom the app doesn't know.
  const isCertain =
    request.userSelection?.yes_no === 'YES' || textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isDefinite);
  return isCertain ? askForRecord(request, result, answer, CONTACTS, 'parent') : undefined;
}
