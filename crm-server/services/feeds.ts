import { memberOf } from '../memberOf.ts';
import { type CrmRequest, type JsonObject, Refusal, type Route } from '../route.ts';
import type { State } from '../state.ts';
import { recordOf, resourceOf } from './businessObjects.ts';
import { objectsOf, toMoment } from './search/values.ts';

/** The types that have feeds: what items call them, and the attribute by which activities name one. */
const subjects: Readonly<Record<string, { readonly kind: string; readonly link: string }>> = {
  accounts: { kind: 'Account', link: 'AccountId' },
  contacts: { kind: 'Contact', link: 'PrimaryContactId' },
  opportunities: { kind: 'Opportunity', link: 'OpportunityId' },
  leads: { kind: 'Lead', link: 'LeadId' },
};

interface Entry {
  readonly kind: string;
  readonly id: string;
  readonly isPending: boolean;
  /** What it is sorted by. */
  readonly moment: number;
  readonly published: string;
  readonly summary?: string;
  readonly attributes: readonly (readonly [name: string, label: string, form: string, value: unknown])[];
}

function toActivityEntry(activity: JsonObject, now: number): Entry {
  const { ActivityId, ActivityFunctionCode, StatusCode, DueDate, ActivityStartDate: start, LastUpdateDate } = activity;
  const isTask = ActivityFunctionCode === 'TASK';
  const moment = toMoment(String((isTask ? DueDate : start) ?? LastUpdateDate));
  return {
    kind: isTask ? 'Task' : 'Appointment',
    id: String(ActivityId),
    isPending: isTask ? StatusCode !== 'COMPLETE' && StatusCode !== 'CANCELED' : moment >= now,
    moment,
    published: String(LastUpdateDate),
    attributes: [
      ['Subject', 'Subject', 'valueString', activity.Subject],
      ['OwnerName', 'Owner', 'valueString', activity.OwnerName],
      isTask ? ['DueDate', 'Due date', 'valueDate', DueDate] : ['ActivityStartDate', 'Start', 'valueDateTime', start],
    ],
  };
}

const happened = (when: unknown) => ({ isPending: false, moment: toMoment(String(when)), published: String(when) });

function entriesOf(request: CrmRequest, state: State, now: number): readonly Entry[] {
  const subject = memberOf(subjects, request.param('type'));
  if (!subject) throw new Refusal(404, `There are no feeds of ${request.param('type')}`);
  const record = recordOf(request, resourceOf(request, state).records);
  const id = request.param('key');
  const activities = (state.resources.get('activities')?.all ?? []).filter(
    (activity) => String(activity[subject.link]) === id && activity.ActivityFunctionCode !== 'CALLREPORT',
  );
  const notes = objectsOf(record.Note).map(
    ({ NoteId, NoteTxt, CreationDate }): Entry => ({
      kind: 'Note',
      id: String(NoteId),
      ...happened(CreationDate ?? record.LastUpdateDate),
      attributes: [['NoteTxt', 'Note', 'valueClob', Buffer.from(String(NoteTxt ?? ''), 'base64').toString()]],
    }),
  );
  const { kind } = subject;
  const creation = { kind, id, ...happened(record.CreationDate), summary: `${kind} created`, attributes: [] };
  return [...activities.map((activity) => toActivityEntry(activity, now)), ...notes, creation];
}

const unquoted = (text: string | null) => text?.replace(/^'|'$/g, '') ?? '';

/** An item has to hold every keyword. "filter.Name" narrows down only the items that have such an attribute. */
function isWanted({ kind, summary = '', attributes }: Entry, query: URLSearchParams): boolean {
  const text = [summary, ...attributes.map(([, , , value]) => value)].join(' ').toLowerCase();
  const words = unquoted(query.get('keyword')).toLowerCase().split(' ');
  return (
    (query.get('entities')?.split(',').includes(kind) ?? true) &&
    words.every((word) => text.includes(word)) &&
    attributes.every(([name, , , value]) => (query.get(`filter.${name}`) ?? value) === value)
  );
}

function toItem({ kind, id, published, summary, attributes }: Entry): JsonObject {
  const payloadAttributes = attributes.flatMap(([name, label, form, value]) =>
    value ? { name, label, [form]: String(value) } : [],
  );
  return {
    object: { type: kind, id, payloadAttributes, changedAttributes: [] },
    published,
    ...(summary && { summary }),
  };
}

/** What is to do for a record, the next first, and what was done, the last first. Both follow the records. */
export const feeds: readonly Route[] = ['todo', 'history'].map((feed) => ({
  method: 'GET',
  path: `/feedsApi/:type/:key/${feed}`,
  answer(request, state) {
    const { query } = request;
    const isPending = feed === 'todo';
    const found = entriesOf(request, state, Date.parse(unquoted(query.get('now'))) || Date.now())
      .filter((entry) => entry.isPending === isPending && isWanted(entry, query))
      .sort((one, other) => (isPending ? 1 : -1) * (one.moment - other.moment));
    const items = found.slice(0, Number(query.get('limit') ?? 25)).map(toItem);
    return { status: 200, body: { items, hasMore: items.length < found.length, totalResults: found.length } };
  },
}));
