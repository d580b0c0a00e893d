/*
 * Turns the analyzed sentences of a note into recommendations, and posts recommendations to the
 * server. `analyseNote` first collects activities sentence by sentence, then uses the people
 * gathered in `NotePeople` to suggest missing links and new contacts. `recommend` gives all three
 * kinds the same form, with an explanation, references and values without local keys.
 * `withoutRepeats` then drops those that add nothing. Posting is a separate step that the caller
 * starts with `postRecommendations`.
 */
import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { WrappedJsonPayload } from '../../connection/requestPayload.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { isLocalPrimaryKey, isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { applyContext } from '../request/applyContext.ts';
import { createRowWithoutContext } from '../request/newRow.ts';
import { findMissingLinks } from './contactLinks.ts';
import { NotePeople, type UnresolvedName } from './people.ts';
import { type Explainability, type Recommendation, type Reference, withoutRepeats } from './pruning.ts';
import { getRequestContext } from './requestContext.ts';
import { processSentence } from './sentences.ts';

/** Removes local keys, because the server doesn't know them. */
export function stripLocalKeys(values: RecordValues): RecordValues {
  const remaining = Object.entries(values).flatMap(([name, value]): [string, unknown][] => {
    // A local key is dropped together with its name: a task with a subject and a local `ContactId`
    // keeps just the subject.
    if (name === 'ConflictId' || isLocalPrimaryKey(value)) return [];
    if (!isObject(value) || !Array.isArray(value.items)) return [[name, value]];
    // Child records are stripped in the same way, at any depth. An item stays in the list even if
    // it loses its key. The copies leave the row's own values unchanged.
    const items = value.items.map((item: unknown) => (isObject(item) ? stripLocalKeys({ ...item }) : item));
    return [[name, { ...value, items }]];
  });
  return Object.fromEntries(remaining);
}

/** Returns the records to which a new one belongs. */
function referencesOf(row: Row, reference: Reference | undefined): readonly Reference[] {
  const isContact = row._getResourceName() === 'contacts';
  // The given reference goes first, and the check for known ones below keeps it from being added
  // again.
  const references = reference ? [reference] : [];
  for (const [resource, { type, sourceKey }] of row.getDefinition().getTypeDefinition().getRelationships()) {
    if (isContact && (resource === 'opportunities' || resource === 'leads')) continue;
    // In a many-to-one relationship (`m21`), this row itself holds the key of the other record.
    // Other relationships have no such key here and are skipped.
    const key = type?.toLowerCase() === 'm21' ? row.get(sourceKey) : undefined;
    const isKnown = references.some((known) => known.resource === resource && isSameKey(known.key, key));
    if (key && !isLocalPrimaryKey(key) && !isKnown) references.push({ resource, key });
  }
  return references;
}

/**
 * Without a request context, just the sentence remains. `alias` is added when the context's
 * resource name differs from its real type, so that the original name isn't lost.
 */
function explain(sentence: string | undefined): Explainability {
  const { resource, key, textField } = getRequestContext() ?? {};
  const type = resource && getRealTypeOfResource(resource);
  return {
    ...(sentence && { textTrigger: sentence }),
    ...(textField && { textField }),
    ...(type && { key, resource: type }),
    ...(type !== resource && resource && { alias: resource }),
  };
}

export interface NoteOrigin {
  /** The first reference of each recommendation. */
  readonly reference?: Reference | undefined;
  /** Added unchanged to each recommendation. */
  readonly context?: unknown;
}

/**
 * Takes the values from the row at the time of the call, so the row must be complete before.
 */
function recommend(
  row: Row,
  { reference, context }: NoteOrigin,
  sentence: string | undefined,
  userAction: Recommendation['userAction'],
  followUp?: boolean,
): Recommendation {
  return {
    resource: row._getResourceName(),
    userAction,
    userActionData: stripLocalKeys(row.currentValues),
    userActionAdditionalData: { explainability: explain(sentence), ...(followUp !== undefined && { followUp }) },
    references: referencesOf(row, reference),
    ...(context !== undefined && { context }),
  };
}

const capitalised = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

async function createContact({ contactName }: UnresolvedName): Promise<Row> {
  const request = Object.assign(new BotQueryRequest(), { resource: 'contacts', method: 'CREATE' });
  const row = await createRowWithoutContext('contacts', request);
  // "ann marie smith" gives the first name "Ann" and the last name "Smith". A single word such as
  // "ann" gives no last name.
  const [first = '', ...more] = contactName.trim().split(/\s+/);
  const last = more.at(-1);
  // Must run before `row.currentValues` is read below, so that the values from the context are
  // included. The names from the note then override them.
  await applyContext('contacts', row);
  const values = {
    ...row.currentValues,
    FirstName: capitalised(first),
    ...(last && { LastName: capitalised(last) }),
  };
  row.setCurrentValues(
    Object.fromEntries(Object.entries(values).filter(([name]) => !['ContactName', 'PartyId'].includes(name))),
  );
  return row;
}

async function recommendContacts(origin: NoteOrigin): Promise<readonly Recommendation[]> {
  const recommendations: Recommendation[] = [];
  // If one contact fails, the loop ends, but the recommendations made before it are still
  // returned.
  try {
    for (const name of NotePeople.getInstance().names) {
      // A name that several contacts have doesn't belong to a new contact.
      if (name.contactId !== undefined) continue;
      recommendations.push(recommend(await createContact(name), origin, name.originalText, { type: 'create' }));
    }
  } catch (error) {
    VKCoreLogger.getLogger().warn('Exception in generate create contacts recommendations ', error);
  }
  return recommendations;
}

/**
 * Together with the action type, these codes form the types that pruning knows: 'create' and
 * 'TASK' become `CREATE_TASK`.
 */
const activityFunctionCodes: Readonly<Record<string, string>> = { tasks: 'TASK', appointments: 'APPOINTMENT' };

function recommendActivity(result: BotQueryResult, origin: NoteOrigin): readonly Recommendation[] {
  const row = result.intent === 'CREATE' ? result.getRows()?.rows[0] : undefined;
  const code = activityFunctionCodes[result.resource ?? ''];
  // Sentences that don't create a task or an appointment add no activity.
  if (!row || !code) return [];
  const [phrase] = result.verbNounPhrases;
  // Has to be set before `recommend` copies the values, because pruning reads the code to tell
  // tasks from appointments.
  row.put('ActivityFunctionCode', code);
  // Without a phrase, the row keeps the subject it has.
  if (phrase) row.put('Subject', capitalised(phrase));
  const followUp = code === 'APPOINTMENT' ? result.followUp : undefined;
  return [recommend(row, origin, result.originalText, { type: 'create' }, followUp)];
}

/**
 * Recommends what to do after a note, based on the assistant service's analysis of its sentences. Call
 * `setRequestContext` with the note's record first.
 */
export async function analyseNote(
  sentences: readonly IBotResponse[],
  origin: NoteOrigin = {},
): Promise<readonly Recommendation[]> {
  // `NotePeople` is shared by all notes of the user. Without this, people from the previous note
  // would get links and contacts in this one.
  NotePeople.getInstance().clear();
  const activities: Recommendation[] = [];
  // One sentence at a time, not in parallel: they share `NotePeople`, and which contacts a later
  // activity gets depends on those already attached to an earlier one.
  for (const sentence of sentences) {
    const result = await processSentence(sentence);
    if (result) activities.push(...recommendActivity(result, origin));
  }
  // Type and subtype become `UPDATE_CONTACT_ASSOCIATION` in pruning, where such links are dropped
  // if their resource and values are equal.
  const links = (await findMissingLinks()).map(({ row, sentence }) =>
    recommend(row, origin, sentence, { type: 'update', subtype: 'contact_association' }),
  );
  // Of two equal recommendations, the earlier one in this order stays. New contacts are never
  // dropped here, because no rule in pruning covers them.
  return withoutRepeats([...activities, ...(await recommendContacts(origin)), ...links]);
}

const toPostError = (cause: unknown) =>
  new VKCoreError(VKCoreErrorCode.BOT_TA_POST_SUGGESIONS_ERROR, 'Unable to post sales suggestions to HX', cause);

/** Failed requests aren't queued for a retry, because the note can be analyzed again. */
export async function postRecommendations(
  data: { readonly recommendations?: readonly Recommendation[] } & Readonly<Record<string, unknown>>,
): Promise<true> {
  // With nothing to send, this succeeds without a request.
  if (!data.recommendations?.length) return true;
  try {
    const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
    const response = await handler.sendSalesSuggestions(new WrappedJsonPayload(data));
    if (!response.getOk()) throw toPostError(response.getData());
    return true;
  } catch (error) {
    // The error thrown above for a refused request also arrives here. It's passed on as it is, so
    // that it isn't wrapped twice. Other errors become the cause of a new one.
    throw error instanceof VKCoreError ? error : toPostError(error);
  }
}
