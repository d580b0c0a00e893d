import type { LoggedRequest } from 'crm-server';
import type { ServerRecord } from './serverRecords.ts';
import { lateHeader } from './trialConnection.ts';

/** A value that somebody has written to an attribute of a record or a note. */
interface Entry {
  /** Path of the record or the note. */
  readonly path: string;
  readonly name: string;
  readonly value: unknown;
  /** The previous write of the attribute. Undefined if this is the first one of the trial. */
  readonly before: Entry | undefined;
  readonly isOfColleague: boolean;
  /** Index of the request. */
  readonly at: number;
}

interface Part {
  readonly operation: string;
  readonly path: string;
  readonly payload?: ServerRecord;
}

/** Marks requests of a colleague at a desk, to distinguish them from the phone's. */
export const deskHeader = 'x-desk';

/** Attributes that nobody types: keys, and default values of new notes and files. */
const notTyped = ['ConflictId', 'PartyId', 'ActivityId', 'NoteId', 'NoteTypeCode', 'VisibilityCode', 'DatatypeCode'];

function updatesIn({ method, path, body }: LoggedRequest): readonly Pick<Part, 'path' | 'payload'>[] {
  if (method === 'PATCH') return [{ path, payload: Object(body) }];
  const { parts = [] } = Object(body) as { readonly parts?: readonly Part[] };
  return parts.filter(({ operation }) => operation === 'update');
}

/** All written values with their authors, in the order in which the server processed them. */
export class Ledger {
  readonly entries: readonly Entry[];

  constructor(private readonly requests: readonly LoggedRequest[]) {
    const last = new Map<string, Entry>();
    this.entries = requests.flatMap((request, at) => {
      const { status = 0, isFaked, headers, method } = request;
      if (isFaked || status < 200 || status >= 300 || method === 'GET') return [];
      return updatesIn(request).flatMap(({ path, payload = {} }) =>
        Object.entries(payload)
          .filter(([name]) => !notTyped.includes(name))
          .map(([name, value]) => {
            const place = `${path} ${name}`;
            const entry = { path, name, value, before: last.get(place), isOfColleague: deskHeader in headers, at };
            last.set(place, entry);
            return entry;
          }),
      );
    });
  }

  /** Whether a colleague has overwritten this value since the phone sent it. */
  wasOverwritten(path: string, name: string, value: unknown): boolean {
    const writes = this.entries.filter((entry) => entry.path.startsWith(path) && entry.name === name);
    const sentIndex = writes.findIndex((entry) => entry.value === value);
    // Values of a new record or note aren't updates, so they aren't found, and all updates count.
    return writes.slice(sentIndex + 1).some(({ isOfColleague }) => isOfColleague);
  }

  /**
   * Whether the phone overwrote a value that it couldn't know: one that was written after its last read of the record,
   * but before its batch. Batches are sent without a condition.
   */
  wasReplaced({ path, before, at }: Entry): boolean {
    const record = path.replace(/\/child\/.*/, '');
    const isLookup = ({ method, path: requestPath, headers }: LoggedRequest) =>
      method === 'GET' && requestPath === record && !(deskHeader in headers);
    const { method, headers = {} } = this.requests[at] ?? {};
    if (method !== 'POST') return false;
    const lookupIndex = this.requests.slice(0, at).findLastIndex(isLookup);
    return lateHeader in headers || (lookupIndex >= 0 && at - lookupIndex < 10 && lookupIndex < (before?.at ?? 0));
  }

  /** Whether a record with this key was deleted. */
  wasDeleted(key: unknown): boolean {
    return this.requests.some(({ method, path }) => method === 'DELETE' && path.endsWith(`/${key}`));
  }

  /** Describes all earlier requests about the entry's record, one per line, to explain a fault. */
  describeRequests({ path, at }: Entry): string {
    const key = path.replace(/\/child\/.*/, '').replace(/.*\//, '');
    const isAbout = ({ path: actualPath, query, body }: LoggedRequest) =>
      actualPath.startsWith('/crmRestApi/') && JSON.stringify([actualPath, query, body]).includes(key);
    return this.requests
      .slice(0, at + 1)
      .flatMap((request, index) => (isAbout(request) ? `\n    ${index}: ${describe(request)}` : []))
      .join('');
  }
}

function describe({ method, path, status, isFaked, headers, body }: LoggedRequest): string {
  const sender = deskHeader in headers ? 'colleague' : lateHeader in headers ? 'phone, late' : 'phone';
  const condition = headers['if-match'] ? ` if ${headers['if-match']}` : '';
  const outcome = `${status ?? 'no answer'}${isFaked ? ', not done' : ''}`;
  return `${sender}: ${method} ${path}${condition} (${outcome}) ${JSON.stringify(body) ?? ''}`;
}
