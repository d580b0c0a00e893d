/*
 * Creates a row through the data manager, starts the create conversation for it where that is
 * switched on, and returns what the row's onCreate scripts yield. For a follow-up, the scripts
 * also receive the row in context and the action that leads from it to the new one. A failure in
 * any of these steps is logged and reaches the caller as a ResourceError.
 */
import { DataManagerFactory } from '../../data/manager/dataManagerFactory.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { ScriptProcessorFactory } from '../../scripting/events/scriptProcessor.ts';
import { BotContextManager } from '../context/contextManager.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { getFollowUpAction } from '../conversation/create/followUpActions.ts';
import { isConversationCreateEnabled } from '../language/switches.ts';

/** Creates a record and runs the scripts for new records of its type. */
export async function createRowWithoutContext(
  resource: string,
  request: BotQueryRequest,
  followUpOf = 'appointments',
): Promise<Row> {
  try {
    const row = await DataManagerFactory.getInstance().createDataManager().createRow(resource, 'edit');
    const originalRow = request.isFollowUp ? BotContextManager.getInstance().getContextRow(followUpOf) : undefined;
    const action = originalRow && getFollowUpAction(followUpOf, resource);
    // Without a row in context or a matching action, the spread adds nothing and the scripts get
    // only objectName. Otherwise the original row goes second in the stack, at index 1.
    const scriptContext = {
      objectName: resource,
      ...(action && { context: { action }, navigationRowStack: [undefined, originalRow] }),
    };
    if (isConversationCreateEnabled(resource)) {
      await BotCreateConversationHandler.getInstance().initializeCreateConversation(row, request);
    }
    const processor = ScriptProcessorFactory.getScriptProcessor(
      resource,
      row,
      'onCreate',
      resource,
      undefined,
      -1,
      undefined,
      scriptContext,
    );
    // The await keeps a rejected script inside this try. Returning the bare promise would bypass
    // the catch below.
    return await processor.process();
  } catch (error) {
    VKCoreLogger.getLogger().error('createRowWithoutContext Error: ', error);
    const message = `Unable to create new row for resource ${resource}`;
    throw new ResourceError(VKCoreErrorCode.BOT_CREATE_ROW_ERROR, message, error, resource);
  }
}
