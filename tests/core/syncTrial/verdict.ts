import type { LoggedRequest } from 'crm-server';
import type { Decisions } from './decisions.ts';
import { type Expected, ExpectedRecord } from './expectedRecord.ts';
import { ownText, trialResources } from './salesperson.ts';
import type { ServerRecord, ServerRecords } from './serverRecords.ts';

export const colleagueText = 'Colleague';

/** What a request creates: its own body, or those of its parts that say so. */
function createdBy({ method, body }: LoggedRequest): readonly unknown[] {
  if (method !== 'POST') return [];
  const parts = (body as { readonly parts?: readonly { readonly operation: string; readonly payload?: unknown }[] })
    .parts;
  return parts ? parts.filter(({ operation }) => operation === 'create').map(({ payload }) => payload) : [body];
}

/** The records and items that the server has created more than once. */
export function findDoubles({ doneWrites }: ServerRecords): readonly string[] {
  const ids = doneWrites
    .flatMap(createdBy)
    .flatMap((created) => [...JSON.stringify(created).matchAll(/"ConflictId":"([^"]+)"/g)].map(([, id]) => id ?? ''));
  const doubles = ids.filter((id, place) => ids.indexOf(id) < place);
  return [...new Set(doubles)].map((id) => `${id} was created twice`);
}

/** What the server has other than the salesperson means it, without a reason that the policy gives. */
export async function findLosses(
  expected: readonly ExpectedRecord[],
  server: ServerRecords,
  decisions: Decisions,
): Promise<readonly string[]> {
  const resources = new Map<string, readonly ServerRecord[]>();
  for (const resource of trialResources) resources.set(resource, await server.readAll(resource));
  const delivered = JSON.stringify(server.doneWrites.map(({ body }) => body));

  const findAll = ({ resource, identity }: ExpectedRecord) =>
    (resources.get(resource) ?? []).filter((record) => String(record[identity.name]) === identity.value);

  const isField = (record: ServerRecord, name: string, wanted: string | ExpectedRecord) => {
    if (!(wanted instanceof ExpectedRecord)) return record[name] === wanted;
    const [target] = findAll(wanted);
    // It was deleted since.
    return !target || String(record[name]) === String(target.PartyId);
  };

  async function findFaults(record: ExpectedRecord): Promise<readonly string[]> {
    const [found, ...doubles] = findAll(record);
    const title = `${record.resource} ${record.identity.value}`;
    if (doubles.length > 0) return [`${title} is there ${doubles.length + 1} times`];
    if (!record.isThere.all.includes(Boolean(found)) && !decisions.hasKept(found?.PartyId)) {
      return [`${title} ${found ? 'was not deleted' : 'is missing'}`];
    }
    if (!found) return [];
    const isKept = decisions.hasKept(found.PartyId);
    const gaveWay = (name: string, { all, isBeforeDeletion }: Expected<unknown>) =>
      (isKept && isBeforeDeletion) ||
      all.some((wanted) => decisions.isAbout(found.PartyId, name, wanted === undefined ? undefined : String(wanted)));
    const fields = [...record.fields].flatMap(([name, field]) => {
      const { all } = field;
      if (all.some((wanted) => isField(found, name, wanted)) || gaveWay(name, field)) return [];
      const isOverwritten =
        String(found[name]).startsWith(colleagueText) && all.some((wanted) => delivered.includes(`"${wanted}"`));
      return isOverwritten ? [] : [`${title}: ${name} is "${found[name]}", not "${all.join('" or "')}"`];
    });
    const notes = await server.readNotes(record.resource, found.PartyId);
    const items = [...record.notes].flatMap(([id, note]) => {
      const { all } = note;
      const texts = notes.filter(({ ConflictId }) => ConflictId === id).map(({ NoteTxt }) => String(NoteTxt));
      const isRight = texts.length < 2 && all.includes(texts[0]);
      return isRight || gaveWay('Note', note)
        ? []
        : [`${title}: the note ${id} is "${texts.join('" and "')}", not "${all.join('" or "')}"`];
    });
    return [...fields, ...items];
  }

  const faults = await Promise.all(expected.map(findFaults));
  return [...faults.flat(), ...findGroundless(expected, decisions)];
}

/** A policy is there for what the user did not know of: what others wrote, or a save over which the phone died. */
function findGroundless(expected: readonly ExpectedRecord[], decisions: Decisions): readonly string[] {
  const confirmed = new Set(expected.flatMap((record) => [...record.confirmedTexts]));
  return decisions.all.flatMap(({ key, edits, serverValues, followsCancel }) => {
    if (followsCancel) return [];
    const texts = [...JSON.stringify(serverValues).matchAll(/"([^"]*)"/g)].map(([, text]) => text ?? '');
    const isOfOthers = texts.some(
      (text) => text.startsWith(colleagueText) || (text.startsWith(ownText) && !confirmed.has(text)),
    );
    return isOfOthers ? [] : [`${key}: ${JSON.stringify(edits)} gave way to ${JSON.stringify(serverValues)}`];
  });
}
