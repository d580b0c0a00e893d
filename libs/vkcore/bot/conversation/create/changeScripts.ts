import { ResourceError } from '../../../errors/resourceError.ts';
import { ScriptError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { Row } from '../../../model/row.ts';
import { ScriptProcessorFactory } from '../../../scripting/events/scriptProcessor.ts';

/**
 * Runs the scripts for a changed field of a record or child item, which can change other fields. If they fail, restores
 * the values of `before`, a copy of the record without the change, and rejects.
 */
export async function runChangeScripts(
  row: Row,
  before: Row,
  name: string,
  child = '',
  childIndex = -1,
): Promise<void> {
  const resource = row._getResourceName();
  const [index, childName] = child ? [childIndex, child] : [-1, undefined];
  const context = { row, objectName: resource };
  const event = 'onFieldValueChange';
  try {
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
  } catch (error) {
    VKCoreLogger.getLogger().error(`Failed to run the scripts for ${name}: `, error);
    row.setCurrentValues(before.currentValues);
    if (!(error instanceof ScriptError)) throw error;
    throw new ResourceError(VKCoreErrorCode.BOT_SCRIPT_OUTCOME_ERROR, error.message, error, resource);
  }
}
