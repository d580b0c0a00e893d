import { actions, model, state } from 'vkcore';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { HandOver } from '../navigation/handOver.ts';
import type { ContextParams } from '../navigation/navigationParameters.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { isValues } from '../templates/record.ts';
import { parseSuggestion } from '../templates/suggestions/salesSuggestions.ts';
import type { SuggestionKey } from '../templates/suggestions/suggestionCards.ts';
import { Constants } from '../vocabulary/index.ts';
import { call, callOrText, email } from './reachContact.ts';
import { saveValues } from './saveChange.ts';

const { RECIPIENT_RESPONSE_CODE: responses, SUGGESTION_ITEM_ACTION: gesture } = Constants;

type ResponseCode = (typeof responses)[keyof typeof responses];
type CardKey = Pick<SuggestionKey, 'value' | 'suggestionRow' | 'userActionData' | 'userActionResource'>;

/**
 * Resolves with whether the answer was saved. Never rejects. Uses its own key, because the screen would mistake a write
 * under its state ID for a change to its record.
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

/** Suggestion by its key, available until the form that follows it is saved. */
export const followedSuggestion = new HandOver<unknown>((key) => `${key}-suggestionRow`);

/** Returns the data that the form needs to fill itself in, and to answer the suggestion after it's saved. */
function handOver({ value, suggestionRow, userActionData }: CardKey, refObjName: string) {
  followedSuggestion.put(suggestionRow, String(value));
  return { fromSalesSuggestions: true, suggestionPayload: userActionData, keyValue: value, refObjName };
}

/**
 * Reports to the server that the user has followed a suggestion or recommendation. Call this after the form is saved.
 */
export function answerFollowed(stateId: string, { keyValue, fromRecommendations, refObjName }: ContextParams): void {
  const followed = followedSuggestion.take(String(keyValue));
  if (fromRecommendations) {
    setRecommendationFeedbackResponseCode(stateId, followed, responses.ACTED_ON, refObjName ?? '');
  } else {
    void setSuggestionRecipientResponseCode(stateId, followed, responses.ACTED_ON);
  }
}

const keyNames: Readonly<Record<string, string>> = { contacts: 'PartyId', opportunities: 'OptyId', leads: 'LeadId' };

/** Opens the form with which the user follows a sales suggestion. */
export function onActionSuggestion(stateId: string, card: CardKey | undefined, objectName: string): void {
  if (!(card?.suggestionRow instanceof model.Row)) return;
  const contextParams = handOver(card, objectName);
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
export function onActionRecommendation(_stateId: string, card: CardKey | undefined, objectName: string): void {
  if (!card?.userActionResource) return;
  const contextParams = { ...handOver(card, objectName), fromRecommendations: true };
  handleNavigation(Constants.NAVIGATION_ACTION_CREATE, card.userActionResource, undefined, gesture, { contextParams });
}

const waysToReach = new Map([
  [Constants.ACTION_CALL, { reach: call, field: 'WorkPhoneNumber' }],
  [Constants.ACTION_MOBILE, { reach: callOrText, field: 'MobileNumber' }],
  [Constants.ACTION_EMAIL, { reach: email, field: 'EmailAddress' }],
]);

/** Calls or writes to the contact of a recommendation. The recommendation then counts as followed. */
export function handleRecommendationOverlayContactCardActions(
  choice: { readonly id: string; readonly actionTargetValue?: string | undefined },
  stateId: string,
  recommendation: unknown,
  contact: model.Row,
  objectName: string,
): void {
  const method = waysToReach.get(choice.id);
  method?.reach({
    action: { actionTargetValue: choice.actionTargetValue ?? String(contact.get(method.field) ?? '') },
    objectName,
    row: contact,
    stateId,
    onLeave: () => setRecommendationFeedbackResponseCode(stateId, recommendation, responses.ACTED_ON, objectName),
  });
}
