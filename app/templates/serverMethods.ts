import { actions, type model, type Runtime } from 'vkcore';
import { isTrueFor } from '../layout/layoutSource.ts';
import { getLayout, ViewTypes } from '../layout/viewConstructor.ts';

/** Status that a method of the server gives to its record. */
const results: Readonly<Record<string, string | undefined>> = {
  convertLeadToOpty: 'CONVERTED',
  rejectLead: 'REJECTED',
};

/** Tells the core what it needs to know about the server's methods when it sends queued calls. */
export function describeMethods(runtime: Runtime): void {
  runtime.provide(actions.copiesRecord, (method) => method === 'convertLeadToOpty');
  runtime.provide(actions.isMethodDone, (method, { StatusCode: status }) => {
    const result = results[method];
    return result && status !== undefined ? result === status : undefined;
  });
  // If the answer to a call was lost, the record's page shows whether the server has done the work.
  runtime.provide(actions.isMethodOffered, async (row, method) => {
    const condition = await findCondition(row, method);
    return !condition || isTrueFor(row)(condition);
  });
}

/** Returns the condition under which the record's page offers a method. */
async function findCondition(row: model.Row, method: string): Promise<string | undefined> {
  const layout = await getLayout(row._getResourceName(), ViewTypes.DETAIL, row);
  const [head] = Array.isArray(layout) ? layout : [];
  return head?.contextualActions?.find(({ name }) => name === method)?.rendered;
}
