/*
 * Turns a request to create or change a record into a user action on the result passed in, and
 * logs the usage; nothing is saved here.
 */
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { CreateUserAction, EditUserAction } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { logBotUsage } from './usage.ts';

const { CREATE, EDIT } = BotUserActionType;

/**
 * Gets the logger at each call, not while the module loads.
 */
const log = () => VKCoreLogger.getLogger();

/** Notes are short enough to be dictated. */
export const isChildCreateSupportedConversationally = (child: string | undefined): boolean => child === 'Note';

/** Makes the screen open a form. */
export function setCreateOrEditUserActions(
  method: string,
  resource: string | undefined,
  result: BotQueryResult,
  child?: string,
): void {
  // Without a resource, as with any other method, the result keeps the `userAction` it had.
  if (!resource) return;
  if (method === 'CREATE') {
    log().info('Handling CREATE requests');
    logBotUsage(resource, UsageAction.BOT_CREATE);
    result.userAction = Object.assign(new CreateUserAction(CREATE), { resource, child });
  } else if (method === 'UPDATE') {
    log().info('Handling UPDATE requests');
    logBotUsage(resource, UsageAction.BOT_UPDATE);
    // A `child` passed with UPDATE is dropped: the edit action carries only the resource.
    result.userAction = Object.assign(new EditUserAction(EDIT), { resource });
  }
}
