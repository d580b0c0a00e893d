/*
 * Corrects the borders of record names in an understood sentence by looking up candidates among
 * the existing records. restoreApostrophe handles a possessive without its apostrophe, while
 * restoreWholeName chooses between customers of new records, recipients of messages and names that
 * were split up. The repairs made here return a changed copy and leave the given answer alone;
 * without a match, they return the answer itself. Query, entity values and offsets describe the
 * same text, so a change to one has to be carried over to the others.
 */
import { orElse } from '../../log/attempts.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler, isAboutSave } from '../conversation/conversationHandler.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { constructBotEntities, matchesOf, withoutWords } from '../language/entities.ts';
import { hasWordStart, isSameName, singularOf } from '../language/phrases.ts';
import { requestsNewRecord, separateCustomer } from './knownNames.ts';
import { search, searchName } from './queries.ts';

const namedTypes = ['accounts', 'contacts', 'opportunities', 'tasks', 'appointments', 'leads'];

/** Whether a record has exactly this name. False if the search fails. */
async function isNameOfRecord(name: string): Promise<boolean> {
  // The name must match as a whole, so "Seeds" doesn't pass for "Seeds and Feed Ltd". Only the
  // first five hits of each type are compared.
  const isNamed = async (resource: string) => {
    const { rows } = await search({ resource, words: name, limit: 5 });
    return rows.some((row) => isSameName(row.getPrimaryDisplayAttributeName(), name));
  };
  // The types are searched at the same time, and one failing search makes the whole check false,
  // even if another type has the name.
  return orElse('Failed to look up a name: ', false, async () =>
    (await Promise.all(namedTypes.map(isNamed))).includes(true),
  );
}

/**
 * Lets a failed search throw, unlike isNameOfRecord. If it returned false instead,
 * restoreApostrophe would take the failure as proof that no record has the written name.
 */
async function isPartOfName(words: string, types = namedTypes): Promise<boolean> {
  const isFound = async (resource: string) => {
    const { rows } = await search({ resource, words, limit: 5 });
    return rows.some((row) => hasWordStart(row.getPrimaryDisplayAttributeName(), words));
  };
  return (await Promise.all(types.map(isFound))).includes(true);
}

/** Adds the apostrophe to "Lucia Ferreiras number", unless a record has the name that the user has written. */
export async function restoreApostrophe(answer: IBotResponse): Promise<IBotResponse> {
  const { query, entityMatches, fullEntityMatches } = answer;
  // Needs three letters before the final "s", the last of them not an "s", so "Ross" is left
  // alone. Another word or the end of the sentence has to follow.
  const isPossessive = ({ originalString, endOffset }: FullMatch) =>
    /\p{L}{3}(?<!s)s$/iu.test(originalString) && /^(?: \p{L}|[\s?.!]*$)/u.test(query.slice(endOffset));
  const match = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).find(isPossessive);
  // Doesn't change the user's own text in a new record.
  const isText =
    /^Create/i.test(answer.intentMatches?.summary?.[0]?.intent ?? '') ||
    BotCreateConversationHandler.getInstance().isCreating ||
    isAboutSave(BotConversationHandler.getInstance().userAction);
  if (!match || isText) return answer;
  const { originalString: name, beginOffset, endOffset } = match;
  const owner = name.slice(0, -1);
  // The name as written is checked first, over all types. Only if nothing fits it is the form
  // without "s" tried, and just for customers and people, who can own something.
  const isMissing = async () => !(await isPartOfName(name)) && (await isPartOfName(owner, ['accounts', 'contacts']));
  if (!(await orElse('Failed to look up an owner: ', false, isMissing))) return answer;
  const correct = (each: FullMatch): FullMatch => {
    // The apostrophe makes the query one character longer. In "Lucia Ferreiras number", the name
    // goes from 0 to 15 and becomes 0 to 14, while "number" moves from 16 to 17. Matches that
    // begin before the end of the name keep their offsets.
    if (each.beginOffset >= endOffset)
      return { ...each, beginOffset: each.beginOffset + 1, endOffset: each.endOffset + 1 };
    return each.beginOffset === beginOffset && each.endOffset === endOffset
      ? { ...each, value: owner, originalString: owner, endOffset: endOffset - 1 }
      : each;
  };
  return {
    ...answer,
    query: `${query.slice(0, endOffset - 1)}’${query.slice(endOffset - 1)}`,
    entityMatches: {
      ...entityMatches,
      [BotEntity.VK_RECORD_NAME]: (entityMatches[BotEntity.VK_RECORD_NAME] ?? []).map((value) =>
        value === name ? owner : value,
      ),
    },
    fullEntityMatches: Object.fromEntries(
      Object.entries(fullEntityMatches).map(([entity, matches]) => [entity, matches.map(correct)]),
    ),
  };
}

/**
 * Separates the recipient from the message in "text aoife running ten minutes late". The service takes all words that
 * it doesn't know for a name.
 */
async function separateRecipient(answer: IBotResponse): Promise<IBotResponse> {
  const [name, ...others] = answer.fullEntityMatches[BotEntity.VK_RECORD_NAME] ?? [];
  const values = answer.entityMatches[BotEntity.VK_RECORD_NAME] ?? [];
  const words = [...(name?.originalString ?? '').matchAll(/\S+/g)];
  if (!name || words.length < 2) return answer;
  const isRecipient = async (text: string) => {
    const found = await Promise.all(['contacts', 'accounts'].map((resource) => searchName({ resource, words: text })));
    return found.some(({ rows }) => rows.length > 0);
  };
  // Tries the longest beginning first, so that a full name wins over a first name. "aoife running
  // ten minutes late" is shortened word by word until "aoife" is found.
  for (let count = words.length; count > 0; count--) {
    const last = words[count - 1];
    const recipient = name.originalString.slice(0, last && last.index + last[0].length);
    // A failed lookup counts as not found, and the next shorter beginning is tried.
    if (!(await orElse('Failed to look up a recipient: ', false, () => isRecipient(recipient)))) continue;
    const match = {
      ...name,
      value: recipient,
      originalString: recipient,
      endOffset: name.beginOffset + recipient.length,
    };
    // The query stays as it is, so the words cut from the name are still there for the message.
    return {
      ...answer,
      entityMatches: { ...answer.entityMatches, [BotEntity.VK_RECORD_NAME]: [recipient, ...values.slice(1)] },
      fullEntityMatches: { ...answer.fullEntityMatches, [BotEntity.VK_RECORD_NAME]: [match, ...others] },
    };
  }
  return answer;
}

/**
 * Restores names in which the service has found other entities, as in "Service plan for next year" or "Seeds and Feed
 * Ltd". Ignores lists such as "deals in Cork next year". In new records, separates names from the words around them.
 */
export async function restoreWholeName(answer: IBotResponse): Promise<IBotResponse> {
  // New records and messages have to be handled before the general repair, which could otherwise
  // join the words around a name to it.
  if (!BotCreateConversationHandler.getInstance().isCreating && requestsNewRecord(answer))
    return separateCustomer(answer);
  if (/^Send/i.test(answer.intentMatches?.summary?.[0]?.intent ?? '')) return separateRecipient(answer);
  const entities = constructBotEntities(answer, true);
  const types = matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const names = [...matchesOf(entities, BotEntity.VK_RECORD_NAME)].sort(
    (one, other) => one.beginOffset - other.beginOffset,
  );
  const intent = answer.intentMatches?.summary?.[0]?.intent ?? '';
  // A plural such as "deals" means a list. Then only names joined by "and" or "&" are tried as one
  // name, and the rest of the sentence isn't.
  const isList = types.some(({ originalString }) => singularOf(originalString) !== originalString);
  const { isCreating } = BotCreateConversationHandler.getInstance();
  const isConnected = ({ beginOffset }: FullMatch, index: number) =>
    index === 0 || /^\s+(?:and|&)\s+$/i.test(answer.query.slice(names[index - 1]?.endOffset, beginOffset));
  // In "tasks for Killarney Seeds and Feed with high priority", only the first names can belong together.
  const connected = names.findIndex((name, index) => !isConnected(name, index));
  // The index is -1 if all names are connected, and never 0, because the first name counts as
  // connected.
  const parts = isList && connected > 0 ? names.slice(0, connected) : names;
  const isOneName = parts.length > 1 && parts.every(isConnected);
  const [first, last] = [parts[0], parts.at(-1)];
  if (!first || !last || (isList && !isOneName) || isCreating || /^(?:Create|Update|Attach)/i.test(intent))
    return answer;
  const end = answer.query.replace(/[\s.,!?]+$/, '').length;
  // "New cold room" can be a name, too.
  const start = first.beginOffset - (/\bnew $/i.exec(answer.query.slice(0, first.beginOffset))?.[0].length ?? 0);
  // Tries the text up to the end of the sentence before the shorter one up to the last name. An
  // end that would only give the first name again is dropped, unless "new" was added in front.
  const ends = [...new Set([...(isList ? [] : [end]), last.endOffset])].filter(
    (to) => to > first.endOffset || start < first.beginOffset,
  );
  for (const to of ends) {
    const name = answer.query.slice(start, to);
    if (!(await isNameOfRecord(name))) continue;
    // Removes the entities found inside the name, then writes the name back into the query. The
    // offsets only fit if the query keeps its length in between.
    const { query, ...others } = withoutWords(answer, start, to);
    const match: FullMatch = { ...first, value: name, originalString: name, beginOffset: start, endOffset: to };
    return {
      ...others,
      query: query.slice(0, start) + name + query.slice(to),
      entityMatches: {
        ...others.entityMatches,
        [BotEntity.VK_RECORD_NAME]: [name, ...(others.entityMatches[BotEntity.VK_RECORD_NAME] ?? [])],
      },
      fullEntityMatches: {
        ...others.fullEntityMatches,
        [BotEntity.VK_RECORD_NAME]: [match, ...(others.fullEntityMatches[BotEntity.VK_RECORD_NAME] ?? [])],
      },
    };
  }
  return answer;
}
