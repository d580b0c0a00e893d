import type { Call } from './dispatch.ts';
import { type Answerer, always, type Layer, root } from './layer.ts';
import { answerOf } from './respond.ts';
import { type Answer, isJsonObject, type Json, type JsonObject, Refusal } from './route.ts';

/** Returns the answer with all objects in its body replaced, from the innermost to the outermost. */
export function replaceObjects(answer: Answer, replace: (value: JsonObject) => Json): Answer {
  const { body } = answer;
  if (typeof body !== 'object' || body instanceof Uint8Array) return answer;
  const revive = (_: string, value: Json) => (isJsonObject(value) ? replace(value) : value);
  return { ...answer, body: JSON.parse(JSON.stringify(body), revive) };
}

const selfLinkOf = ({ links }: JsonObject) =>
  Array.isArray(links) ? links.filter(isJsonObject).find(({ rel }) => rel === 'self') : undefined;

/** Replaces the links of records, which contain their change indicators. */
const replaceLinks =
  (replace: (values: JsonObject, selfLink: JsonObject, changeIndicator: string) => JsonObject): Layer =>
  async (call, answer) => {
    const original = await answer(call);
    if (!call.path.startsWith(root)) return original;
    return replaceObjects(original, (value) => {
      const link = selfLinkOf(value);
      if (!link) return value;
      const { links: _, ...values } = value;
      const { properties, ...selfLink } = link;
      return replace(values, selfLink, isJsonObject(properties) ? String(properties.changeIndicator) : '');
    });
  };

/**
 * Changes the application definition that the company publishes. Also sends it to phones that already have the
 * original.
 */
export const changeDefinition =
  (change: (definition: Answer, body: JsonObject) => Answer): Layer =>
  async (call, answer) => {
    if (!call.path.startsWith('/mobileRestApi/definitions/')) return answer(call);
    const query = new URLSearchParams(call.query);
    query.delete('appVersion');
    const original = await answer({ ...call, query });
    const isDefinition = original.status === 200 && isJsonObject(original.body as Json);
    return isDefinition ? change(original, Object(original.body)) : original;
  };

/** Attributes whose value distinguishes the types of a resource, such as tasks and appointments. */
const distinguishingAttributesOf = ({ typeLib }: JsonObject): ReadonlySet<Json | undefined> =>
  new Set(
    Object(typeLib).aliases.flatMap(({ criteria }: JsonObject) =>
      Object(criteria).map(({ attribute }: JsonObject) => attribute),
    ),
  );

/** Removes the default values by which the app could create records of the right type. */
const omitAliasDefaults = changeDefinition((definition, body) => {
  const names = distinguishingAttributesOf(body);
  return replaceObjects(definition, (value) => {
    const { attributeOverrides: overrides } = value;
    if (!isJsonObject(overrides) || !Array.isArray(overrides.attributes)) return value;
    const attributes = overrides.attributes.filter((each) => !isJsonObject(each) || !names.has(each.name));
    return { ...value, attributeOverrides: { ...overrides, attributes } };
  });
});

/** Removes the queries for the records of one parent, which are named after the parent's type. */
const omitParentQueries = changeDefinition((definition, { typeLib }) => {
  const typeNames = new Set(Object(typeLib).types.map(({ type }: JsonObject) => Object(type).resourceName));
  return replaceObjects(definition, (value) => {
    const { queries } = value;
    if (!Array.isArray(queries)) return value;
    return { ...value, queries: queries.filter((query) => !isJsonObject(query) || !typeNames.has(query.id)) };
  });
});

/** Lets users change the revenue of deals only while they are open. */
const lockRevenue = changeDefinition((definition) =>
  replaceObjects(definition, (value) =>
    value.name === 'Revenue' && value.type === 'number'
      ? { ...value, updatableExpression: "@StatusCode == 'OPEN'" }
      : value,
  ),
);

const omitVersion: Layer = async (call, answer) => {
  const original = await answer(call);
  const { 'x-rest-framework-version': _, ...headers } = original.headers ?? {};
  return { ...original, headers };
};

const attribute = 'ActivityFunctionCode';
const searchField = 'ActivityKind';

/** Renames a field of the search service. Criteria with the name of the record's attribute match nothing. */
const renameSearchField: Layer = async (call, answer) => {
  if (!call.path.startsWith('/searchApi/')) return answer(call);
  const request = JSON.stringify(call.body ?? null);
  if (request.includes(`"attribute":"${attribute}"`)) {
    return { status: 200, body: { items: [], count: 0, hasMore: false, limit: 25, offset: 0, totalResults: 0 } };
  }
  const original = await answer({
    ...call,
    body: JSON.parse(request.replaceAll(`"${searchField}"`, `"${attribute}"`)),
  });
  const renamed = (name: string, value: Json) =>
    name !== 'pqeRestAttributeName' && value === attribute ? searchField : value;
  return replaceObjects(original, (value) =>
    Object.fromEntries(
      Object.entries(value).map(([name, each]) => [name === attribute ? searchField : name, renamed(name, each)]),
    ),
  );
};

const refuseSearch: Layer = async (call, answer) =>
  call.path.startsWith('/searchApi/') ? answerOf(new Refusal(404, 'There is no search service')) : answer(call);

const withCondition = (call: Call, answer: Answerer, change: (condition: string) => string): Promise<Answer> => {
  const condition = call.query.get('q');
  if (!condition || !call.path.startsWith(root)) return answer(call);
  const query = new URLSearchParams(call.query);
  query.set('q', change(condition));
  return answer({ ...call, query });
};

const matchCase: Layer = (call, answer) =>
  withCondition(call, answer, (condition) => condition.replace(/ like '/gi, " LIKE BINARY '"));

const quotedBoolean = /[=(,]\s*'(?:true|false)'/i;

const refuseQuotedBooleans: Layer = async (call, answer) =>
  call.path.startsWith(root) && quotedBoolean.test(call.query.get('q') ?? '')
    ? answerOf(new Refusal(400, 'A boolean cannot be compared with a text'))
    : answer(call);

/** Ordinary differences between the CRM servers and definitions of several companies. */
export const companyLayers = {
  /** Only the header of a single record contains its ETag. */
  'header-etags': always(replaceLinks((values, selfLink) => ({ ...values, links: [selfLink] }))),
  /** Records have a "@context" instead of links, with the quoted ETag. */
  'context-etags': always(
    replaceLinks((values, selfLink, changeIndicator) => ({
      ...values,
      '@context': { headers: { ETag: `"${changeIndicator}"` }, links: [selfLink] },
    })),
  ),
  /** The search service has its own name for the attribute by which tasks and appointments differ. */
  'search-names': always(renameSearchField),
  /** Only the criteria of an alias define the kind of its records. New records have no default value for it. */
  'criteria-only': always(omitAliasDefaults),
  /** No type has queries that are named after a parent type. */
  'no-parent-queries': always(omitParentQueries),
  /** The revenue of a deal can be changed only while the deal is open. */
  'locked-revenue': always(lockRevenue),
  /** No answer contains the version of the REST framework. */
  'no-version': always(omitVersion),
  'no-search': always(refuseSearch),
  /** LIKE distinguishes upper and lower case. */
  'exact-case': always(matchCase),
  /** Conditions must compare booleans with true or false, without quotes. */
  'exact-booleans': always(refuseQuotedBooleans),
} satisfies Readonly<Record<string, () => Layer>>;
