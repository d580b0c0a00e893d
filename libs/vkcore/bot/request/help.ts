/*
 * Answers a help request by attaching a user action to the given result that says what is in
 * context. A selected record wins over a list and is passed on with the values that `describe`
 * reads from it. A list passes on only its type and predefined query. With neither, the request
 * fails with an error.
 */
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { Row } from '../../model/row.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { HelpMessageUserAction } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotLovProvider } from '../language/lovs.ts';
import { getSelectedRow } from './references.ts';

/** Attributes that contain the customer's name, by object type. */
const accountNames: Readonly<Record<string, string>> = {
  opportunities: 'TargetPartyName',
  leads: 'CustomerPartyName',
  serviceRequests: 'AccountPartyName',
};

async function describe(row: Row, resource: string): Promise<Record<string, unknown>> {
  const data = {
    displayName: row.getPrimaryDisplayAttributeName(),
    accountName: row.get(accountNames[resource] ?? 'AccountName'),
  };
  if (resource === 'tasks') return { ...data, ownerName: row.get('OwnerName') };
  if (resource !== 'appointments') return data;
  const types = await BotLovProvider.getInstance().getLov(resource, 'ActivityTypeCode');
  // The row holds only the code, so its meaning comes from the list of values. A code that isn't
  // in the list leaves `apptType` undefined.
  const type = types.find(({ LookupCode }) => LookupCode === row.get('ActivityTypeCode'));
  return { ...data, apptDate: row.get('ActivityStartDate'), apptType: type?.Meaning };
}

/** Explains what the user can ask about the list or record in context. */
export async function handleHelpMessage(result: BotQueryResult): Promise<BotQueryResult> {
  const action = new HelpMessageUserAction(BotUserActionType.HELP_MESSAGE);
  // The result shares this object, so the fields set below reach the caller. If the error is
  // thrown, the result already has the action, without a category.
  result.userAction = action;
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const row = getSelectedRow();
  if (row) {
    action.category = 'detail';
    action.resource = row._getResourceName();
    action.data = await describe(row, action.resource);
  } else if (list?.response.resource) {
    action.category = 'list';
    action.resource = list.response.resource;
    action.predefinedQuery = list.request.predefinedQuery;
  } else throw new VKCoreError(VKCoreErrorCode.BOT_UNKNOWN_HELP_CONTEXT, 'unknown help context');
  return result;
}
