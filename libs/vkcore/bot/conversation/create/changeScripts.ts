import type { Row } from '../../../model/row.ts';
import { ScriptProcessorFactory } from '../../../scripting/events/scriptProcessor.ts';

/** Runs the scripts for a changed field of a record or child item, which can change other fields. */
export async function runChangeScripts(row: Row, name: string, child = '', childIndex = -1): Promise<void> {
  const resource = row._getResourceName();
  const [index, childName] = child ? [childIndex, child] : [-1, undefined];
  const context = { row, objectName: resource };
  const event = 'onFieldValueChange';
  await ScriptProcessorFactory.getScriptProcessor(
    name,
    row,
    event,
    resource,
    name,
    index,
    childName,
    context,
  ).process();
}
