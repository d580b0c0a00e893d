import type { LoggedRequest } from 'crm-server';
import { lateHeader } from './line.ts';
import type { ServerRecord } from './serverRecords.ts';

/** One value that somebody has given to an attribute of a record or of a note. */
interface Entry {
  /** The path of the record or the note. */
  readonly path: string;
  readonly name: string;
  readonly value: unknown;
  /** What was there before. Undefined when nobody had written it this day. */
  readonly before: Entry | undefined;
  readonly isOfColleague: boolean;
  /** Its place among the requests. */
  readonly at: number;
}

interface Part {
  readonly operation: string;
  readonly path: string;
  readonly payload?: ServerRecord;
}

/** By this header, requests of a colleague at a desk are told from the phone's. */
export const deskHeader = 'x-desk';

/** Keys, and what every new note or file begins with. */
const notTyped = ['ConflictId', 'PartyId', 'ActivityId', 'NoteId', 'NoteTypeCode', 'VisibilityCode', 'DatatypeCode'];

function updatesIn({ method, path, body }: LoggedRequest): readonly Pick<Part, 'path' | 'payload'>[] {
  if (method === 'PATCH') return [{ path, payload: Object(body) }];
  const { parts = [] } = Object(body) as { readonly parts?: readonly Part[] };
  return parts.filter(({ operation }) => operation === 'update');
}

/** Who wrote what, in the order in which the server has done it. */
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

  /** Whether a colleague has written there after the phone had brought this value. */
  wasOverwritten(path: string, name: string, value: unknown): boolean {
    const here = this.entries.filter((entry) => entry.path.startsWith(path) && entry.name === name);
    const brought = here.findIndex((entry) => entry.value === value);
    // A new record or note comes with its values.
    return here.slice(brought + 1).some(({ isOfColleague }) => isOfColleague);
  }

  /**
   * Whether the phone could not know of the value that it has overwritten: it was written between the phone's last look at
   * the record and a batch, which carries no condition.
   */
  wasOvertaken({ path, before, at }: Entry): boolean {
    const record = path.replace(/\/child\/.*/, '');
    const isLook = ({ method, path: asked, headers }: LoggedRequest) =>
      method === 'GET' && asked === record && !(deskHeader in headers);
    const { method, headers = {} } = this.requests[at] ?? {};
    if (method !== 'POST') return false;
    const looked = this.requests.slice(0, at).findLastIndex(isLook);
    return lateHeader in headers || (looked >= 0 && at - looked < 10 && looked < (before?.at ?? 0));
  }

  /** What was asked of the entry's record until then, a line each, so that the reader of a fault can follow it. */
  tellStory({ path, at }: Entry): string {
    const key = path.replace(/\/child\/.*/, '').replace(/.*\//, '');
    const isAbout = ({ path: asked, query, body }: LoggedRequest) =>
      asked.startsWith('/crmRestApi/') && JSON.stringify([asked, query, body]).includes(key);
    return this.requests
      .slice(0, at + 1)
      .flatMap((request, place) => (isAbout(request) ? `\n    ${place}: ${describe(request)}` : []))
      .join('');
  }
}

function describe({ method, path, status, isFaked, headers, body }: LoggedRequest): string {
  const sender = deskHeader in headers ? 'colleague' : lateHeader in headers ? 'phone, late' : 'phone';
  const condition = headers['if-match'] ? ` if ${headers['if-match']}` : '';
  const outcome = `${status ?? 'no answer'}${isFaked ? ', not done' : ''}`;
  return `${sender}: ${method} ${path}${condition} (${outcome}) ${JSON.stringify(body) ?? ''}`;
}
