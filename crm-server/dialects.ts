import { setTimeout as wait } from 'node:timers/promises';
import { changeDefinition, companyLayers, replaceObjects } from './companyLayers.ts';
import type { Call } from './dispatch.ts';
import { type Answerer, always, type Layer, matches, root } from './layer.ts';
import { answerOf } from './respond.ts';
import { type Answer, isJsonObject, type Json, type JsonObject, Refusal } from './route.ts';
import { type Wording, wordings } from './wording.ts';

const isList = matches(`GET ${root}/:type`, `GET ${root}/:type/:key/child/:child`);

/** The search for duplicates is a POST request, but writes nothing. */
const isSearch = matches(`POST ${root}/:type/action/findDuplicates`);
const isWrite = matches(
  ...['', '/child/:child'].map((child) => `POST ${root}/:type${child && `/:key${child}`}`),
  ...['', '/child/:child/:childKey'].map((child) => `PATCH ${root}/:type/:key${child}`),
  `POST ${root}/:type/action/:action`,
);

const withQuery = (call: Call, changes: Readonly<Record<string, number | string>>): Call => {
  const query = new URLSearchParams(call.query);
  for (const [name, value] of Object.entries(changes)) query.set(name, String(value));
  return { ...call, query };
};

const numberIn = ({ query }: Call, name: string, defaultValue: number) => Number(query.get(name) ?? defaultValue);

const withHeaders =
  (headers: Answer['headers']): Layer =>
  async (call, answer) => {
    const original = await answer(call);
    return call.method === 'GET' && original.status === 200
      ? { ...original, headers: { ...original.headers, ...headers } }
      : original;
  };

const maxLimit = 25;

const isGraphQL = matches('POST /graphqlApi');

const capPages: Layer = (call, answer) => {
  const cap = (limit: string | number) => Math.min(Number(limit), maxLimit);
  if (isList(call)) return answer(withQuery(call, { limit: cap(numberIn(call, 'limit', maxLimit)) }));
  if (!isGraphQL(call)) return answer(call);
  const query = String(Object(call.body).query).replace(/\blimit:(\d+)/g, (_, limit: string) => `limit:${cap(limit)}`);
  return answer({ ...call, body: { query } });
};

/**
 * Returns true for each record of a list, and false for each one that is hidden from the user. Every record whose key
 * ends with 7 is followed by a hidden one. Unlike on a real server, deleting the record also removes the hidden one.
 */
async function readPlaces(call: Call, answer: Answerer): Promise<readonly boolean[]> {
  const wholeList = withQuery(call, { offset: 0, limit: 500, fields: 'LastUpdateDate' });
  for (const name of ['onlyData', 'expand']) wholeList.query.delete(name);
  const items: readonly { links: readonly { href: string }[] }[] = Object((await answer(wholeList)).body).items ?? [];
  return items.flatMap(({ links }) => (links[0]?.href.endsWith('7') ? [true, false] : [true]));
}

const hideRecords: Layer = async (call, answer) => {
  if (!isList(call)) return answer(call);
  const places = await readPlaces(call, answer);
  const visibleBefore = (index: number) => index - places.slice(0, index).filter((isVisible) => !isVisible).length;
  const [offset, limit] = [numberIn(call, 'offset', 0), numberIn(call, 'limit', maxLimit)];
  const firstVisible = visibleBefore(offset);
  const page = await answer(
    withQuery(call, { offset: firstVisible, limit: visibleBefore(offset + limit) - firstVisible }),
  );
  return page.status === 200 ? { ...page, body: { ...Object(page.body), offset, limit } } : page;
};

const filtersByConflictId = (call: Call) => isList(call) && /\bConflictId\b/.test(call.query.get('q') ?? '');

const ignoreFilter: Layer = (call, answer) => {
  if (!filtersByConflictId(call)) return answer(call);
  const query = new URLSearchParams(call.query);
  query.delete('q');
  return answer({ ...call, query });
};

const refuseFilter: Layer = async (call, answer) =>
  filtersByConflictId(call) ? answerOf(new Refusal(400, 'Records cannot be searched by ConflictId')) : answer(call);

/** Replaces the answer to a successful write, which would be the whole record. */
type AnswerForm = (answer: Answer, call: Call) => Answer;

const answerWrites =
  (form: AnswerForm): Layer =>
  async (call, answer) => {
    const whole = await answer(call);
    return whole.status < 300 && isWrite(call) && !isSearch(call) ? form(whole, call) : whole;
  };

/** Answers with only those members of a written record for which `isKept` returns true. */
const onlyMembers =
  (isKept: (name: string, sent: JsonObject) => boolean): AnswerForm =>
  ({ body }, call) => {
    const sentValues = isJsonObject(call.body) ? call.body : {};
    return {
      status: 200,
      body: Object.fromEntries(Object.entries(body ?? {}).filter(([name]) => isKept(name, sentValues))),
    };
  };

const answerForms = {
  /** Omits the key and the links. */
  'changes-only': onlyMembers((name, sent) => name in sent),
  'links-only': onlyMembers((name) => name === 'links'),
  'empty-object': () => ({ status: 200, body: {} }),
  'empty-body': () => ({ status: 200 }),
  'created-empty': () => ({ status: 201 }),
  accepted: () => ({ status: 202, body: {} }),
  'no-content': () => ({ status: 204 }),
} satisfies Readonly<Record<string, AnswerForm>>;

/** Answers each write in another form than the previous one. */
function answerInTurn(): Layer {
  const dialectForms = Object.values(answerForms);
  let count = 0;
  return answerWrites((answer, call) =>
    (dialectForms[count++ % dialectForms.length] ?? answerForms['empty-object'])(answer, call),
  );
}

/** Returns the records that a request writes, each with its resource. Doesn't include writes to single child items. */
function writesIn({ method, path, body }: Call): readonly (readonly [string, JsonObject])[] {
  const { parts } = Object(body) as { readonly parts?: readonly JsonObject[] };
  const writes = parts?.map(({ path, payload }) => [String(path), payload] as const) ?? [[path, body] as const];
  if (method !== 'POST' && method !== 'PATCH') return [];
  return writes.flatMap(([path, values]) => {
    const [, type = ''] = /^\/crmRestApi\/resources\/latest\/(\w+)(?:\/\w+)?$/.exec(path) ?? [];
    return type && isJsonObject(values) ? [[type, values] as const] : [];
  });
}

/** Rejects numbers that are sent as texts. The existing records show which attributes are numbers. */
const expectNumbers: Layer = async (call, answer) => {
  for (const [type, values] of writesIn(call)) {
    const query = new URLSearchParams('limit=50&onlyData=true');
    const { body } = await answer({ ...call, method: 'GET', path: `${root}/${type}`, query });
    const existing: readonly JsonObject[] = Object(body).items ?? [];
    const isNumber = (name: string) => existing.some((record) => typeof record[name] === 'number');
    const invalidName = Object.keys(values).find((name) => typeof values[name] === 'string' && isNumber(name));
    if (invalidName) return answerOf(new Refusal(400, `${invalidName} must be a number`));
  }
  return answer(call);
};

/** Without a sign-in, only these requests get the status 401. All others are redirected to the sign-in page. */
const isSignIn = matches(`GET ${root}/userSettings`, 'GET /crmUI/restvklwauth', 'POST /oauth2/v1/token');

const redirectToSignIn: Layer = async (call, answer) => {
  const original = await answer(call);
  if (original.status !== 401 || isSignIn(call)) return original;
  return { status: 302, headers: { location: `/sso/login?next=${encodeURIComponent(call.path)}` } };
};

/** Remembers signed-in users by a cookie, and relies on it even if later requests have other credentials. */
function rememberUsers(): Layer {
  const sessions = new Map<string, string>();
  return async (call, answer) => {
    const [, session = ''] = /\bsession-of=(\w+)/.exec(call.headers.cookie ?? '') ?? [];
    const storedCredentials = sessions.get(session);
    if (storedCredentials) return answer({ ...call, headers: { ...call.headers, authorization: storedCredentials } });
    const original = await answer(call);
    const { authorization } = call.headers;
    if (!authorization || original.status >= 400) return original;
    const name = `s${sessions.size}`;
    sessions.set(name, authorization);
    return { ...original, headers: { ...original.headers, 'set-cookie': `session-of=${name}; Path=/; HttpOnly` } };
  };
}

const isKeyName = (name: Json | undefined) => /Id$/.test(String(name));

/** Changes the application definition so that keys are texts. */
const defineTextKeys = changeDefinition((definition) =>
  replaceObjects(definition, (value) =>
    value.type === 'integer' && isKeyName(value.name) ? { ...value, type: 'string' } : value,
  ),
);

/**
 * Variations of the CRM services, as some companies have them. Each function creates the middleware for one server.
 * Calls pass through the middleware in the order of this table.
 */
const layers = {
  /** Browsers may cache responses for ten minutes. */
  cacheable: always(withHeaders({ 'cache-control': 'private, max-age=600' })),
  /** Browsers have to guess how long they may cache responses. */
  dated: always(withHeaders({ 'cache-control': [], 'last-modified': 'Mon, 06 Jan 2020 08:00:00 GMT' })),
  late: always(async (call, answer) => {
    const original = await answer(call);
    await wait(20_000, undefined, { signal: call.signal });
    return original;
  }),
  /** A page contains at most 25 records, whatever the client requests. */
  'short-pages': always(capPages),
  /** Some records are removed after the page is cut. So it's shorter than requested, although more may follow. */
  'hidden-records': always(hideRecords),
  /** Requests for the record with a certain `ConflictId` get all records. */
  'ignored-filter': always(ignoreFilter),
  'refused-filter': always(refuseFilter),
  /** Requests without a valid session are redirected to the company's sign-in page. */
  'sign-in-page': always(redirectToSignIn),
  /**
   * A session outlives its user. The next user in the same browser is taken for the previous one, unless requests have
   * no cookies.
   */
  sessions: rememberUsers,
  'text-keys': always(defineTextKeys),
  'writes-in-turn': answerInTurn,
  ...(Object.fromEntries(
    Object.entries(answerForms).map(([name, form]) => [name, always(answerWrites(form))]),
  ) as Readonly<Record<keyof typeof answerForms, () => Layer>>),
  'exact-numbers': always(expectNumbers),
  ...companyLayers,
} satisfies Readonly<Record<string, () => Layer>>;

export type Dialect = keyof typeof layers | keyof typeof wordings;

/** The dialects of a server, or "strict" for all that a single server can have at the same time. */
export type Dialects = readonly Dialect[] | 'strict';

const strict: readonly Dialect[] = [
  'cacheable',
  'short-pages',
  'hidden-records',
  'writes-in-turn',
  'exact-numbers',
  'long-keys',
  'full-links',
  'sign-in-page',
  'sessions',
];

const allDialects: Readonly<Record<string, unknown>> = { ...layers, ...wordings };

const isDialect = (name: string): name is Dialect => Object.hasOwn(allDialects, name);

/** Reads "strict" or "short-pages,accepted". */
export function parseDialects(text: string): Dialects {
  if (text === 'strict') return text;
  const names = text.split(',').filter(Boolean);
  const unknown = names.find((name) => !isDialect(name));
  if (unknown) throw new Error(`Unknown dialect "${unknown}". Known: ${Object.keys(allDialects).join(', ')}`);
  return names.filter(isDialect);
}

/** Returns the table's entries for these dialects, in the table's order. */
const choose = <Entry>(table: Readonly<Record<string, Entry>>, dialects: Dialects): readonly Entry[] =>
  Object.entries(table)
    .filter(([name]) => (dialects === 'strict' ? strict : dialects).some((dialect) => dialect === name))
    .map(([, entry]) => entry);

/** Requests with this header bypass the dialects, so that tests get whole pages and records. */
export const noDialectsHeader = 'x-plain';

/** Returns `answer` with the middleware of these dialects. */
export function applyDialects(dialects: Dialects, answer: Answerer): Answerer {
  const answerInDialects = choose(layers, dialects)
    .map((create) => create())
    .reduceRight<Answerer>((next, layer) => (call) => layer(call, next), answer);
  return (call) => (noDialectsHeader in call.headers ? answer(call) : answerInDialects(call));
}

export function wordingOf(dialects: Dialects): Wording {
  const chosenWordings = choose<Wording>(wordings, dialects);
  return {
    toClient: (text) => chosenWordings.reduce((content, { toClient }) => toClient(content), text),
    fromClient: (text) => chosenWordings.reduce((content, { fromClient }) => fromClient(content), text),
  };
}
