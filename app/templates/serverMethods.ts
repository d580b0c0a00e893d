import { actions, type Runtime } from 'vkcore';
import { isTrueFor } from '../layout/layoutSource.ts';
import { getLayout, ViewTypes } from '../layout/viewConstructor.ts';

/** Tells the core what it needs to know about the server's methods when it sends queued calls. */
export function describeMethods(runtime: Runtime): void {
  runtime.provide(actions.copiesRecord, (method) => method === 'convertLeadToOpty');
  // If the answer to a call was lost, the record's page shows whether the server has done the work.
  runtime.provide(actions.isMethodOffered, async (row, method) => {
    const layout = await getLayout(row._getResourceName(), ViewTypes.DETAIL, row);
    const [head] = Array.isArray(layout) ? layout : [];
    const action = head?.contextualActions?.find(({ name }) => name === method);
    return !action?.rendered || isTrueFor(row)(action.rendered);
  });
}
