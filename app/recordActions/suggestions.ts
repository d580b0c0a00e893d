import { actions, model, state } from 'vkcore';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { HandOver } from '../navigation/handOver.ts';
import type { ContextParams } from '../shell/navigationParameters.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { isValues } from '../templates/record.ts';
import { parseSuggestion } from '../templates/suggestions/salesSuggestions.ts';
import type { SuggestionKey } from '../templates/suggestions/suggestionCards.ts';
import { Constants } from '../vocabulary/index.ts';
import { call, callOrText, email } from './reachContact.ts';
import { saveValues } from './saveChange.ts';

const { RECIPIENT_RESPONSE_CODE: responses, SUGGESTION_ITEM_ACTION: gesture } = Constants;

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

/**
 * Reports to the server that the user has followed a suggestion or recommendation. Call this after the form is saved.
 */
export function reportFollowed(stateId: string, { keyValue, fromRecommendations, refObjName }: ContextParams): void {
  const suggestionRow = followedSuggestion.take(String(keyValue));
  if (fromRecommendations) {
    setRecommendationFeedbackResponseCode(stateId, suggestionRow, responses.ACTED_ON, refObjName ?? '');
  } else {
    void setSuggestionRecipientResponseCode(stateId, suggestionRow, responses.ACTED_ON);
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
  const contextParams = { ...storeSuggestion(card, objectName), fromRecommendations: true };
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
