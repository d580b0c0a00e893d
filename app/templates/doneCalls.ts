import { actions, type Runtime } from 'vkcore';
import { isTrueFor } from '../layout/layoutSource.ts';
import { getLayout, ViewTypes } from '../layout/viewConstructor.ts';

/**
 * Lets the core find out whether the server has done a call whose answer was lost, such as the conversion of a lead. If
 * so, the record's page no longer offers the action.
 */
export function recognizeDoneCalls(runtime: Runtime): void {
  runtime.provide(actions.isMethodOffered, async (row, method) => {
    const layout = await getLayout(row._getResourceName(), ViewTypes.DETAIL, row);
    const [head] = Array.isArray(layout) ? layout : [];
    const action = head?.contextualActions?.find(({ name }) => name === method);
    return !action?.rendered || isTrueFor(row)(action.rendered);
  });
}
