import { foldText } from 'platform';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { Row } from '../../model/row.ts';
import { type BotContext, Mentions } from '../context/mentions.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { keepQuestions } from '../conversation/create/suspendedRecords.ts';
import { textsOf } from '../language/entities.ts';
import { isOfLastList } from '../language/pronouns.ts';
import { ACCOUNTS, CONTACTS } from './chooseRecord.ts';
import { isOf } from './currentCustomer.ts';
import { hasExactName } from './namedRecords.ts';
import { getRefusal } from './notUnderstood.ts';
import { pickNamed, searchName } from './queries.ts';
import { findCurrent } from './records.ts';
import {
  findPeople,
  getContactName,
  getLatestRows,
  getListOwner,
  getSelectedRow,
  rememberMentioned,
} from './references.ts';
import { onlyRow } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

type Sentence = Pick<SearchTask, 'request' | 'answer'>;

const isCustomer = (type: string) => type === ACCOUNTS || type === CONTACTS;

/**
 * Selects the activity or deal that a refused sentence names. After "who's organizing the sales meeting", "when is it" is
 * about that meeting.
 */
async function selectNamed({ request, answer }: Sentence): Promise<void> {
  const names = textsOf(request.values, BotEntity.VK_RECORD_NAME);
  const types = textsOf(request.values, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  for (const resource of types.filter((type) => !isCustomer(type))) {
    for (const recordName of names) {
      const isNamed = hasExactName(recordName);
      const question = Object.assign(new BotQueryRequest(), { resource, recordName, isFieldQuery: true });
      // After "what's on on Monday", "I can't make the team call" is about Monday's.
      const [shown] = getLatestRows().filter((each) => each._getResourceName() === resource && isNamed(each));
      const found = shown ? undefined : await findCurrent({ request: question, answer, result: new BotQueryResult() });
      const [row, other] = shown ? [shown] : (found?.getRows()?.rows.filter(isNamed) ?? []);
      if (row && !other) return rememberMentioned(row, question);
    }
  }
}

/** Whether a sentence names somebody who has nothing to do with the record that the conversation is about. */
async function namesOther(names: readonly string[]): Promise<boolean> {
  if (names.length === 0) return false;
  const topic = getSelectedRow() ?? getListOwner();
  // The contact of a deal belongs to it.
  const known = [topic ?? [], (await findPeople())?.rows ?? []].flat();
  // "The team call" names nobody else if it's the one that the last answer has shown.
  const isShown = (name: string) =>
    getLatestRows().some((row) => !isCustomer(row._getResourceName()) && hasExactName(name)(row));
  const isKnown = (name: string) => pickNamed(known, name).length > 0 || (topic !== undefined && isOf(topic, name));
  return !names.every((name) => isKnown(name) || isShown(name));
}

const toContext = (row: Row): BotContext => {
  const resource = row._getResourceName();
  const response = Object.assign(new BotQueryResult(), { resource });
  response.setRows(resource, onlyRow(row));
  return { request: new BotQueryRequest(), response };
};

/** Maximum number of people or companies to suggest for a name. Several can have the same one. */
const MAX_NAMESAKES = 5;

/** Finds the customers and people with these names. */
async function findCustomers(names: readonly string[]): Promise<readonly BotContext[]> {
  const pages = await Promise.all(
    names.flatMap((words) =>
      [ACCOUNTS, CONTACTS].map((resource) => searchName({ resource, words, limit: MAX_NAMESAKES })),
    ),
  );
  // "Mallow" isn't Seamus Mallowney.
  const hasWholeName = (row: Row) => {
    const words = foldText(row.getPrimaryDisplayAttributeName()).split(/[^\p{L}]+/u);
    return names.some((name) =>
      foldText(name)
        .split(/[^\p{L}]+/u)
        .every((word) => words.includes(word)),
    );
  };
  return pages
    .flatMap(({ rows }) => rows)
    .filter(hasWholeName)
    .map(toContext);
}

/** Remembers whom and what a refused sentence was about, because the next one can refer to that. */
async function rememberRefused({ request, answer }: Sentence): Promise<void> {
  const names = textsOf(request.values, BotEntity.VK_RECORD_NAME);
  const types = textsOf(request.values, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  // In "a meeting with him and Tomasz", he is still the selected person.
  const hasPronoun = textsOf(request.values, BotEntity.VK_PRONOUNS).length > 0;
  const isAboutOther = !hasPronoun && (await namesOther(names));
  const selected = getSelectedRow();
  // "Remind me to call Lucia" > "and Donal on Friday"
  const { also, another } = answer.meanings ?? {};
  const isNew = request.method === 'CREATE' || Boolean(also);
  const own = foldText((await getContactName(selected)) ?? '');
  if (selected && (another || (isNew && names.some((name) => !own.includes(foldText(name))))))
    Mentions.getInstance().add('another', [selected._getResourceName()]);
  // "Put Tomasz at 3" > "make it 4" doesn't move the appointment from before, nor does "when's the one with Helen" > "move it".
  const { recordName, newValueText, pronoun } = request;
  const isForOther = newValueText !== undefined || isOfLastList(pronoun);
  const namesOtherRecord = isForOther && recordName !== undefined && (await namesOther([recordName]));
  if (answer.isBooking || (isAboutOther && answer.saysValue) || namesOtherRecord) {
    const shown = selected ? [selected] : getLatestRows();
    Mentions.getInstance().add('another', [...new Set(shown.map((row) => row._getResourceName()))]);
  }
  await selectNamed({ request, answer });
  // Unknown words can be the name of somebody else.
  const isClear = answer.isAboutPerson || !answer.unknownWords?.length;
  if (isAboutOther) Mentions.getInstance().add('unknown', types, await findCustomers(names));
  else Mentions.getInstance().add(isClear ? 'misheard' : 'refused', types);
}

const refusals: readonly string[] = [
  VKCoreErrorCode.BOT_UNSUPPORTED_REQUEST,
  VKCoreErrorCode.BOT_ACCESS_ERROR,
  // A script refuses a new value: "The revenue is the total of the products"
  VKCoreErrorCode.BOT_SCRIPT_OUTCOME_ERROR,
];

/** Whether the assistant has understood a sentence, but can't do what the user wants, as in "delete it". */
const isRefused = (error: unknown): boolean =>
  error instanceof VKCoreError && refusals.includes(String(error.errorCode));

/**
 * Answers a sentence. If it's refused, the conversation stays as it was: the lists, the selected record, and the open
 * question with its record.
 */
export async function answerOrRestore(
  sentence: Sentence,
  answerSentence: () => Promise<BotQueryResult>,
): Promise<BotQueryResult> {
  const restoreMentions = Mentions.getInstance().keep();
  const restoreQuestions = keepQuestions();
  try {
    const result = await answerSentence();
    const refusal = getRefusal(result);
    if (!refusal) return result;
    restoreMentions();
    restoreQuestions();
    refusal.question = BotConversationHandler.getInstance().getLastConversation()?.question;
    await rememberRefused(sentence);
    return result;
  } catch (error) {
    restoreMentions();
    if (isRefused(error)) {
      restoreQuestions();
      await rememberRefused(sentence);
    } else Mentions.getInstance().add('refused');
    throw error;
  }
}
