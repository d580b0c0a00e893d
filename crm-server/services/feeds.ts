import { memberOf } from '../memberOf.ts';
import { canRead } from '../present.ts';
import { type CrmRequest, Refusal, type Route } from '../route.ts';
import type { State } from '../state.ts';
import { foldText } from '../toPlainMarks.ts';
import { recordOf, resourceOf } from './businessObjects.ts';
import { type Entry, findEntries, toItem } from './feedEntries.ts';
import { objectsOf } from './search/values.ts';

/** The types that have feeds. The links are the attributes by which activities and conversations refer to a record. */
const subjects: Readonly<
  Record<string, { readonly kind: string; readonly activityLink: string; readonly conversationLink: string }>
> = {
  accounts: { kind: 'Account', activityLink: 'AccountId', conversationLink: 'AccountPartyId' },
  contacts: { kind: 'Contact', activityLink: 'PrimaryContactId', conversationLink: 'ContactPartyId' },
  opportunities: { kind: 'Opportunity', activityLink: 'OpportunityId', conversationLink: 'OpportunityId' },
  leads: { kind: 'Lead', activityLink: 'LeadId', conversationLink: 'LeadId' },
};

function entriesOf(request: CrmRequest, state: State, now: number): readonly Entry[] {
  const subject = memberOf(subjects, request.param('type'));
  if (!subject) throw new Refusal(404, `There are no feeds of ${request.param('type')}`);
  const record = recordOf(request, resourceOf(request, state).records);
  const notes = objectsOf(record.Note).filter(canRead(request));
  return findEntries(state, { ...subject, id: request.param('key'), record, notes }, now);
}

const unquoted = (text: string | null) => text?.replace(/^'|'$/g, '') ?? '';

/**
 * Whether an entry contains every keyword and passes the filters. "filter.X" applies only to entries with an attribute
 * X.
 */
function matchesQuery({ kind, summary = '', attributes }: Entry, query: URLSearchParams): boolean {
  const text = foldText([summary, ...attributes.map(([, , , value]) => value)].join(' '));
  const words = foldText(unquoted(query.get('keyword'))).split(' ');
  return (
    (query.get('entities')?.split(',').includes(kind) ?? true) &&
    words.every((word) => text.includes(word)) &&
    attributes.every(([name, , , value]) => (query.get(`filter.${name}`) ?? value) === value)
  );
}

/**
 * Feeds of a record: `todo` lists pending entries, the next one first, and `history` lists past ones, the latest first.
 */
export const feeds: readonly Route[] = ['todo', 'history'].map((feed) => ({
  method: 'GET',
  path: `/feedsApi/:type/:key/${feed}`,
  answer(request, state) {
    const { query } = request;
    const isPending = feed === 'todo';
    const found = entriesOf(request, state, Date.parse(unquoted(query.get('now'))) || Date.now())
      .filter((entry) => entry.isPending === isPending && matchesQuery(entry, query))
      .sort((one, other) => (isPending ? 1 : -1) * (one.moment - other.moment));
    const items = found.slice(0, Number(query.get('limit') ?? 25)).map(toItem);
    return { status: 200, body: { items, hasMore: items.length < found.length, totalResults: found.length } };
  },
}));
