import type { LoggedRequest } from 'crm-server';
import type { Decisions } from './decisions.ts';
import { ExpectedRecord } from './expectedRecord.ts';
import { trialResources } from './salesperson.ts';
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
    if (!found || !record.isThere.value) return [];
    const fields = [...record.fields].flatMap(([name, { all }]) => {
      if (all.some((wanted) => isField(found, name, wanted)) || decisions.isAbout(found.PartyId, name)) return [];
      const isOverwritten =
        String(found[name]).startsWith(colleagueText) && all.some((wanted) => delivered.includes(`"${wanted}"`));
      return isOverwritten ? [] : [`${title}: ${name} is "${found[name]}", not "${all.join('" or "')}"`];
    });
    const notes = await server.readNotes(record.resource, found.PartyId);
    const items = [...record.notes].flatMap(([id, { all }]) => {
      const texts = notes.filter(({ ConflictId }) => ConflictId === id).map(({ NoteTxt }) => String(NoteTxt));
      const isRight = texts.length < 2 && all.includes(texts[0]);
      return isRight || decisions.isAbout(found.PartyId, 'Note')
        ? []
        : [`${title}: the note ${id} is "${texts.join('" and "')}", not "${all.join('" or "')}"`];
    });
    return [...fields, ...items];
  }

  return (await Promise.all(expected.map(findFaults))).flat();
}
