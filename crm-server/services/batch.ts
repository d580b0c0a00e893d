import { includesTag } from '../etags.ts';
import { compilePath } from '../pathPattern.ts';
import { type CrmRequest, isJsonObject, type JsonObject, Refusal, type Route } from '../route.ts';
import type { State } from '../state.ts';
import { businessObjects } from './businessObjects.ts';
import { childObjects } from './childObjects.ts';

const methods: Readonly<Record<string, Route['method']>> = { create: 'POST', update: 'PATCH', delete: 'DELETE' };

const matchers = [...businessObjects, ...childObjects].map((route) => ({ route, match: compilePath(route.path) }));

/** Answers a request for the record or item of a part. */
function answerPart(
  method: Route['method'] | undefined,
  { path, operation = null, payload }: JsonObject,
  batch: CrmRequest,
  state: State,
) {
  for (const { route, match } of matchers) {
    const params = route.method === method && match(String(path));
    if (!params) continue;
    const param = (name: string) => params[name] ?? '';
    return route.answer({ ...batch, query: new URLSearchParams(), headers: {}, body: payload, param }, state);
  }
  throw new Refusal(400, `The operation ${operation} is not possible for "${path}"`);
}

/** Runs one part like a request of its own. The answer contains created records, but not changed ones. */
function runPart(part: JsonObject, batch: CrmRequest, state: State): JsonObject {
  const { id = null, path, operation = null } = part;
  const { body } = answerPart(methods[String(operation)], part, batch, state);
  const [selfLink] = Array.isArray(body?.links) ? body.links.filter(isJsonObject) : [];
  return {
    id,
    path: selfLink?.href ?? `${batch.origin}${path}`,
    operation,
    ...(operation === 'create' && body && { payload: body }),
  };
}

/** Whether a part changes a record itself, not one of its items. */
const changesRecord = ({ operation, path }: JsonObject) => operation === 'update' && !String(path).includes('/child/');

/**
 * Runs the parts, and returns their answers in the same order. Changes of the records themselves come last, because some
 * depend on the items: users can enter a deal's revenue only after they have deleted its products.
 */
function runParts(parts: readonly JsonObject[], batch: CrmRequest, state: State): readonly JsonObject[] {
  // Checks all conditions first, because changes to items also change their record.
  for (const part of parts.filter(({ ifMatch }) => ifMatch)) {
    const { headers } = answerPart('GET', part, batch, state);
    if (!includesTag(String(part.ifMatch), String(headers?.etag)))
      throw new Refusal(412, 'Somebody has changed a record since it was read');
  }
  const order = [...parts.filter((part) => !changesRecord(part)), ...parts.filter(changesRecord)];
  const answers = new Map(order.map((part) => [part, runPart(part, batch, state)]));
  return parts.map((part) => answers.get(part) ?? {});
}

/** Runs several writes in one request: either all of them or none. */
export const batch: readonly Route[] = [
  {
    method: 'POST',
    path: '/crmRestApi/resources/latest',
    answer(request, state) {
      const parts = isJsonObject(request.body) ? request.body.parts : undefined;
      if (!Array.isArray(parts)) throw new Refusal(400, 'The parts are missing');
      const restoreFunctions = [...state.resources.values()].map((records) => records.createSnapshot());
      try {
        return {
          status: 200,
          body: { parts: runParts(parts.filter(isJsonObject), request, state) },
        };
      } catch (error) {
        for (const restore of restoreFunctions) restore();
        throw error;
      }
    },
  },
];
