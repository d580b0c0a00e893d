import type { LoggedRequest } from 'crm-server';
import type { Decisions } from './decisions.ts';
import { type Expected, type ExpectedItem, ExpectedRecord, type ExpectedValue } from './expectedRecord.ts';
import { deskHeader } from './ledger.ts';
import { ownText, type Salesperson } from './salesperson.ts';
import { addressOf, loggedKey, recordsRoot, type ServerRecord, ServerRecords } from './serverRecords.ts';
import { trialItems, trialResources } from './trialKinds.ts';

export const colleagueText = 'Colleague';

/** Returns the records that a request creates: its own body, or those of its parts that create something. */
function createdBy({ method, body }: LoggedRequest): readonly unknown[] {
  if (method !== 'POST') return [];
  const parts = (body as { readonly parts?: readonly { readonly operation: string; readonly payload?: unknown }[] })
    .parts;
  return parts ? parts.filter(({ operation }) => operation === 'create').map(({ payload }) => payload) : [body];
}

/** Finds records and items that the phone has created although the server already had them. */
export function findDuplicates({ doneWrites, deletedAtDesk }: ServerRecords): readonly string[] {
  const findIds = (requests: readonly LoggedRequest[]) =>
    requests
      .flatMap(createdBy)
      // If a colleague deletes a record before its answer arrives, the phone creates it again, with its notes.
      .filter((created) => !deletedAtDesk.has(Object(created).ConflictId))
      .flatMap((created) => [...JSON.stringify(created).matchAll(/"ConflictId":"([^"]+)"/g)].map(([, id]) => id ?? ''));
  const isFromDesk = ({ headers }: LoggedRequest) => deskHeader in headers;
  // If an answer is lost and the phone deletes the item at once, the simulated colleague adds it again.
  const idsFromDesk = new Set(findIds(doneWrites.filter(isFromDesk)));
  const ids = [...idsFromDesk, ...findIds(doneWrites.filter((request) => !isFromDesk(request)))];
  const duplicates = ids.filter((id, index) => ids.indexOf(id) < index);
  return [...new Set(duplicates)].map((id) => `${id} was created twice`);
}

/** Finds people who were added to an appointment more than once. */
export async function findDuplicatePeople(server: ServerRecords): Promise<readonly string[]> {
  const appointments = await server.readAll('activities');
  const faults = appointments.map(async (appointment) => {
    const key = ServerRecords.keyOf('activities', appointment);
    const people = (await server.readItems('activities', key, 'ActivityContact')).map(({ ContactId }) => ContactId);
    return new Set(people).size < people.length ? [`activities ${key} has the contacts ${people.join(', ')}`] : [];
  });
  return (await Promise.all(faults)).flat();
}

const list = (values: readonly unknown[]) =>
  values.map((value) => `"${value instanceof ExpectedRecord ? value.identity.value : value}"`).join(' or ') || 'there';

/** Finds differences between the server and the salesperson's expectations that the policy doesn't explain. */
export async function findLosses(
  expected: readonly ExpectedRecord[],
  server: ServerRecords,
  decisions: Decisions,
): Promise<readonly string[]> {
  const resources = new Map<string, readonly ServerRecord[]>();
  for (const resource of trialResources) resources.set(resource, await server.readAll(resource));
  const ledger = server.getLedger();
  const favorites = await server.readFavorites();
  // After a colleague's write, the phone can't detect that a confirmed write was never done, because servers store
  // values in their own formats.
  const delivered = JSON.stringify(server.confirmedWrites.map(({ body }) => body));
  const isOverwritten = (path: string, name: string, values: readonly unknown[]) =>
    values.some((value) => delivered.includes(`"${value}"`) && ledger.wasOverwritten(path, name, value));

  const findAll = ({ resource, identity: { name, value } }: ExpectedRecord) =>
    (resources.get(resource) ?? []).filter(
      (record) => (name === 'key' ? ServerRecords.keyOf(resource, record) : record[name]) === value,
    );

  const isMatch = (value: unknown, wanted: ExpectedValue | undefined) => {
    if (!(wanted instanceof ExpectedRecord)) return value === wanted;
    const [target] = findAll(wanted);
    // There's no target if the record was deleted later.
    return !target || String(value) === ServerRecords.keyOf(wanted.resource, target);
  };

  async function findFaults(record: ExpectedRecord): Promise<readonly string[]> {
    const { resource, identity, isThere } = record;
    const [found, ...duplicates] = findAll(record);
    const title = `${resource} ${identity.value}`;
    if (duplicates.length > 0) return [`${title} exists ${duplicates.length + 1} times`];
    if (!found && server.deletedAtDesk.has(identity.value)) return [];
    const key = found && ServerRecords.keyOf(resource, found);
    const isKept = decisions.hasKept(key);
    if (!isThere.all.includes(Boolean(found)) && !isKept && !isThere.isUnknown)
      return [`${title} ${found ? 'was not deleted' : 'is missing'}`];
    if (!found) return [];

    const path = addressOf(resource, key);
    const isExplained = (name: string, { all, isBeforeDeletion, isUnknown }: Expected<unknown>) =>
      isUnknown ||
      (isKept && isBeforeDeletion) ||
      all.some((wanted) => decisions.isAbout(key, name, wanted === undefined ? undefined : String(wanted)));
    const fields = [...record.fields].flatMap(([name, field]) => {
      const { all } = field;
      if (all.some((wanted) => isMatch(found[name], wanted)) || isExplained(name, field)) return [];
      return isOverwritten(path, name, all) ? [] : [`${title}: ${name} is "${found[name]}", not ${list(all)}`];
    });

    const findItemFaults = async (id: string, item: ExpectedItem) => {
      const { collection, all, original } = item;
      const there = (await server.readItems(resource, key, collection)).filter(({ ConflictId }) => ConflictId === id);
      const values = await Promise.all(
        there.map((each) =>
          collection === 'Attachment'
            ? server.readFile(resource, key, each.AttachedDocumentId)
            : each[trialItems[collection]],
        ),
      );
      const isRight = values.length < 2 && all.some((wanted) => isMatch(values[0], wanted));
      if (isRight || isExplained(collection, item)) return [];
      const ofNote = `${path}/child/Note/${loggedKey(there[0]?.NoteId)}`;
      // If the user's edit may be lost, a colleague may also have replaced the original.
      const mayBeUnedited = original !== undefined && all.includes(original);
      const isReplaced = mayBeUnedited
        ? ledger.wasOverwritten(ofNote, 'NoteTxt', original)
        : isOverwritten(ofNote, 'NoteTxt', all);
      if (collection === 'Note' && values.length < 2 && isReplaced) return [];
      return [`${title}: ${collection} ${id} is ${list(values)}, not ${list(all)}`];
    };
    const items = await Promise.all([...record.items].map((entry) => findItemFaults(...entry)));

    const isFavorite = favorites.has(`${resource}/${key}`);
    const hasMark =
      record.isFavorite.isUnknown ||
      record.isFavorite.all.includes(isFavorite) ||
      (isKept && record.isFavorite.isBeforeDeletion);
    const mark = hasMark ? [] : [`${title} is a favorite: ${isFavorite}`];
    return [...fields, ...items.flat(), ...mark];
  }

  const faults = await Promise.all(expected.map(findFaults));
  return faults.flat();
}

/**
 * Finds edits that lost for no reason. The policy may only prefer values that the user didn't know: those of others,
 * and those that were being saved when the phone died.
 */
export function findUnexplainedLosses(
  { records, textsOfFullPhone }: Pick<Salesperson, 'records' | 'textsOfFullPhone'>,
  decisions: Decisions,
): readonly string[] {
  const confirmed = new Set(records.flatMap((record) => [...record.confirmedTexts]));
  for (const text of textsOfFullPhone) confirmed.delete(text);
  return decisions.all.flatMap(({ key, edits, serverValues, followsCancel }) => {
    if (followsCancel) return [];
    const texts = [...JSON.stringify(serverValues).matchAll(/"([^"]*)"/g)].map(([, text]) => text ?? '');
    const isOfOthers = texts.some(
      (text) => text.startsWith(colleagueText) || (text.startsWith(ownText) && !confirmed.has(text)),
    );
    return isOfOthers ? [] : [`${key}: ${JSON.stringify(edits)} lost to ${JSON.stringify(serverValues)}`];
  });
}

/**
 * Finds values that the phone has sent although nobody typed them. In records that the policy protects, also finds
 * colleagues' values that the phone has replaced although they were never shown, and adds all requests about the
 * record. `isProtected` and `hasDiscarded` expect the record's key.
 */
export function findUnwantedWrites(
  server: ServerRecords,
  hasSeen: (text: string) => boolean,
  isProtected: (key: string) => boolean,
  hasDiscarded: (key: string) => boolean,
): readonly string[] {
  const ledger = server.getLedger();
  return ledger.entries.flatMap((entry) => {
    const { path, name, value, before, isOfColleague } = entry;
    if (isOfColleague) return [];
    const text = name === 'FileContents' ? atob(String(value)) : String(value);
    const [, key = ''] = path.slice(recordsRoot.length + 1).split('/');
    if (!text.startsWith(ownText)) {
      // If another user deletes the account of a new contact, the phone may send the user's choice again.
      return hasDiscarded(key) || ledger.wasDeleted(value)
        ? []
        : [`${path}: ${name} got ${JSON.stringify(value)}, which nobody has typed`];
    }
    const isUnseen = before?.isOfColleague && !hasSeen(String(before.value));
    return isUnseen && isProtected(key) && !ledger.wasReplaced(entry)
      ? [
          `${path}: ${name} "${value}" replaced "${before.value}", which was never shown${ledger.describeRequests(entry)}`,
        ]
      : [];
  });
}

/** Finds leads that the server has converted into no opportunity, or into more than one. */
export async function findFailedConversions(
  server: ServerRecords,
  conversions: ReadonlyMap<string, boolean>,
): Promise<readonly string[]> {
  const opportunities = await server.readAll('opportunities');
  return [...conversions].flatMap(([name, isCertain]) => {
    const count = opportunities.filter(({ Name }) => Name === name).length;
    return count === 1 || (count === 0 && !isCertain)
      ? []
      : [`The lead "${name}" was converted into ${count} opportunities`];
  });
}
