import { actions, log, model, services, state, util } from 'vkcore';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { HandOver } from '../navigation/handOver.ts';
import type { ContextParams } from '../shell/navigationParameters.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { isValues } from '../templates/record.ts';
import { parseSuggestion } from '../templates/suggestions/salesSuggestions.ts';
import type { SuggestionKey } from '../templates/suggestions/suggestionCards.ts';
import { SUGGESTION_ITEM_ACTION as gesture, RECIPIENT_RESPONSE_CODE as responses } from '../vocabulary/constants.ts';
import { Constants } from '../vocabulary/index.ts';
import { call, callOrText, email } from './reachContact.ts';
import { saveValues } from './saveChange.ts';

type ResponseCode = (typeof responses)[keyof typeof responses];
type SuggestionOnCard = Pick<SuggestionKey, 'value' | 'suggestionRow' | 'userActionData' | 'userActionResource'>;

/**
 * Saves the user's response to a suggestion. Resolves with whether that worked, and never rejects. Uses its own key,
 * because the screen would mistake a write under its state ID for a change to its record.
 */
export async function setSuggestionRecipientResponseCode(
  stateId: string,
  suggestionRow: unknown,
  code: ResponseCode,
): Promise<boolean> {
  if (!(suggestionRow instanceof model.Row)) return false;
  const place = { key: `${stateId}-suggestion`, request: { objectName: 'salesSuggestions' } };
  return saveValues(place, suggestionRow, { RecipientResponseCode: code });
}

export function setRecommendationFeedbackResponseCode(
  stateId: string,
  recommendation: unknown,
  code: ResponseCode,
  objectName: string,
): void {
  if (!isValues(recommendation)) return;
  logGesture(`recommendations_${code.toLowerCase()}`, objectName);
  const recommendationFeedbackState = {
    ObjectId: recommendation.ObjectId,
    ObjectType: String(recommendation.ObjectType ?? ''),
    RecommendationContext: recommendation.RecommendationContext,
    RecommendationFeedbackType: code,
    RecommendationSourceType: recommendation.RecommendationSourceType,
    RecommendationSourceSubType: recommendation.RecommendationSourceSubType,
    RecommendationSourceId: recommendation.RecommendationSourceId,
  };
  void state.store.dispatch(actions.submitRecommendationFeedback(stateId, { recommendationFeedbackState }));
}

/** Suggestions by their keys. Each is stored until the form with which the user follows it is saved. */
export const followedSuggestion = new HandOver<unknown>((key) => `${key}-suggestionRow`);

/**
 * Stores the suggestion, and returns the data with which the form can fill itself in, and find the suggestion again
 * after saving.
 */
function storeSuggestion({ value, suggestionRow, userActionData }: SuggestionOnCard, refObjName: string) {
  followedSuggestion.put(suggestionRow, String(value));
  return { fromSalesSuggestions: true, suggestionPayload: userActionData, keyValue: value, refObjName };
}

/** Reads a suggestion again, because the app has restarted since the user followed it. */
async function readSuggestion(key: string): Promise<model.Row | undefined> {
  const { DATA_FETCH_SOURCE_LOCAL, DATA_FETCH_SOURCE_REMOTE, LIST_VIEW: viewType } = util.Constants;
  const source = util.Utility.isOffline() ? DATA_FETCH_SOURCE_LOCAL : DATA_FETCH_SOURCE_REMOTE;
  const dynamicParams = [new model.QueryParam({ id: 'SalesSuggestionId', operator: 'equals', value: key })];
  const request = { resource: 'salesSuggestions', viewType, source, queryNames: ['default'], dynamicParams };
  try {
    return (await new services.DataManager().fetchPage({ ...request, offset: 0, limit: 1 })).rows[0];
  } catch (error) {
    log.VKCoreLogger.getLogger().warn('Failed to read a suggestion again: ', error);
    return undefined;
  }
}

/**
 * Reports to the server that the user has followed a suggestion or recommendation. Call this after the form is saved.
 */
export async function reportFollowed(
  stateId: string,
  { keyValue, fromRecommendations, refObjName, recommendation }: ContextParams,
): Promise<void> {
  const key = String(keyValue);
  const suggestion = followedSuggestion.take(key);
  if (fromRecommendations) {
    setRecommendationFeedbackResponseCode(stateId, recommendation, responses.ACTED_ON, refObjName ?? '');
  } else {
    await setSuggestionRecipientResponseCode(stateId, suggestion ?? (await readSuggestion(key)), responses.ACTED_ON);
  }
}

const keyNames: Readonly<Record<string, string>> = { contacts: 'PartyId', opportunities: 'OptyId', leads: 'LeadId' };

/** Opens the form with which the user follows a sales suggestion. */
export function onActionSuggestion(stateId: string, card: SuggestionOnCard | undefined, objectName: string): void {
  if (!(card?.suggestionRow instanceof model.Row)) return;
  const contextParams = storeSuggestion(card, objectName);
  const { userAction, resource = '', userActionData } = parseSuggestion(card.suggestionRow);
  void setSuggestionRecipientResponseCode(stateId, card.suggestionRow, responses.VIEWED);
  if (userAction?.type !== 'update') {
    handleNavigation(Constants.NAVIGATION_ACTION_CREATE, card.userActionResource, undefined, gesture, {
      contextParams,
    });
    return;
  }
  const keyName = keyNames[resource];
  const key = keyName && userActionData?.[keyName];
  if (key)
    handleNavigation(Constants.NAVIGATION_ACTION_PRIMARY_KEY_EDIT, resource, undefined, gesture, {
      key,
      contextParams,
    });
}

/** Opens the form for the record that a recommendation proposes. */
export function onActionRecommendation(_stateId: string, card: SuggestionOnCard | undefined, objectName: string): void {
  if (!card?.userActionResource) return;
  const followed = { fromRecommendations: true, recommendation: card.suggestionRow };
  const contextParams = { ...storeSuggestion(card, objectName), ...followed };
  handleNavigation(Constants.NAVIGATION_ACTION_CREATE, card.userActionResource, undefined, gesture, { contextParams });
}

const contactMethods = new Map([
  [Constants.ACTION_CALL, { start: call, field: 'WorkPhoneNumber' }],
  [Constants.ACTION_MOBILE, { start: callOrText, field: 'MobileNumber' }],
  [Constants.ACTION_EMAIL, { start: email, field: 'EmailAddress' }],
]);

/** Calls or writes to the contact of a recommendation. The recommendation then counts as followed. */
export function handleRecommendationOverlayContactCardActions(
  choice: { readonly id: string; readonly actionTargetValue?: string | undefined },
  stateId: string,
  recommendation: unknown,
  contact: model.Row,
  objectName: string,
): void {
  const method = contactMethods.get(choice.id);
  method?.start({
    action: { actionTargetValue: choice.actionTargetValue ?? String(contact.get(method.field) ?? '') },
    objectName,
    row: contact,
    stateId,
    onLeave: () => setRecommendationFeedbackResponseCode(stateId, recommendation, responses.ACTED_ON, objectName),
  });
}
