import type { Records } from '../records.ts';
import { type CrmRequest, isJsonObject, type JsonObject, Refusal, type Route } from '../route.ts';
import type { State } from '../state.ts';
import { resourceOf } from './businessObjects.ts';
import { findDuplicates } from './duplicates.ts';
import { convertLead } from './leadConversion.ts';
import { userOf } from './signedInUser.ts';

/**
 * Simulates the actions that a company has defined itself. Writes their parameters and the given changes into the
 * record that the parameters refer to.
 */
function runCustomAction(records: Records, { parameters }: JsonObject, changes: JsonObject = {}): JsonObject {
  const parameterObjects = Array.isArray(parameters) ? parameters.filter(isJsonObject) : [];
  const values = Object.fromEntries(parameterObjects.flatMap((parameter) => Object.entries(parameter)));
  const keyName = Object.keys(values).find((name) => name.toLowerCase() === records.keyName.toLowerCase()) ?? '';
  const { [keyName]: key, ...others } = values;
  const record = records.get(String(key));
  if (!record) throw new Refusal(404, `There is no record ${key}`);
  records.update(record, { ...others, ...changes });
  return { result: 'done' };
}

/** Rejects a lead and removes its owner, since somebody else has to take care of it. */
const rejectLead = (leads: Records, body: JsonObject): JsonObject =>
  runCustomAction(leads, body, { StatusCode: 'REJECTED', OwnerId: null, OwnerPartyName: null });

function run(request: CrmRequest, state: State): JsonObject {
  const { records } = resourceOf(request, state);
  const { body } = request;
  if (!isJsonObject(body)) throw new Refusal(400, 'The body must be a JSON object with the data for the action');
  switch (request.param('action').toLowerCase()) {
    case 'findduplicates':
      return findDuplicates(records, body);
    case 'convertleadtoopty':
      return convertLead(records, body, state, userOf(request));
    case 'rejectlead':
      return rejectLead(records, body);
    case 'analyzetext':
      // The result of the analysis isn't needed here.
      return { result: 'done' };
    default:
      return runCustomAction(records, body);
  }
}

/** Operations on records besides reading and writing them. */
export const actions: readonly Route[] = [
  {
    method: 'POST',
    path: '/crmRestApi/resources/latest/:type/action/:action',
    answer: (request, state) => ({ status: 200, body: run(request, state) }),
  },
];
