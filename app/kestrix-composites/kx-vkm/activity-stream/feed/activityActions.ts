/*
 * Leads from an activity to its record or to the form it was logged in, and decides which
 * activities may be edited. `findEditRights` has to wait for feature definitions, so its result is
 * passed to `isEditable`, which can then judge each activity at once. Activities without an
 * `entityName`, or of a type other than the two logged ones, lead nowhere.
 */
import { type model, services } from 'vkcore';
import { handleNavigation } from '../../../../navigation/actionHandler.ts';
import { getUserProfileOption } from '../../../../userAccess/userSettings.ts';
import {
  EDIT_CONVERSATIONMESSAGE_ACTION,
  EDIT_INTERACTION_WRAPUP_ACTION,
  NAVIGATION_ACTION_LOG_EMAIL_EDIT,
  NAVIGATION_ACTION_LOG_INTERACTION_EDIT,
  NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY,
} from '../../../../vocabulary/constants.ts';
import { Constants } from '../../../../vocabulary/index.ts';
import type { Activity } from './transformFeed.ts';

/** Opens the record that an activity links to. */
export function openActivity({ navigationInfo: { entityName, props } }: Activity): void {
  if (!entityName) return;
  handleNavigation(NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY, entityName, undefined, undefined, { key: props.key });
}

/** Opens the form in which an email or an interaction was logged. */
export function editInteractionAction({ objectType, object }: Activity, row: model.Row, parentStateId: string) {
  const { puid } = object;
  const common = { view: 'edit', parentStateId };
  // Both forms get the same `puid`, but each expects it under its own parameter name.
  if (objectType === 'ConversationMessage') {
    const contextParams = { ...common, action: 'logAnEmail', messageNumber: puid };
    handleNavigation(NAVIGATION_ACTION_LOG_EMAIL_EDIT, 'conversationMessages', row, EDIT_CONVERSATIONMESSAGE_ACTION, {
      contextParams,
    });
  } else if (objectType === 'Interaction') {
    const contextParams = { ...common, action: 'logAnInteraction', interactionId: puid };
    handleNavigation(NAVIGATION_ACTION_LOG_INTERACTION_EDIT, 'wrapUps', row, EDIT_INTERACTION_WRAPUP_ACTION, {
      contextParams,
    });
  }
}

/** Types of logged activities that the user may change. */
export interface EditRights {
  readonly interactions: boolean;
  readonly emails: boolean;
}

/**
 * Takes the first option that has a value. If the first is "N" and the second is "Y", the result
 * is "N": the second counts only when the first is empty or missing.
 */
const findInteractionsOption = () =>
  [Constants.ENABLE_INTERACTIONS_PROFILE_OPTION, Constants.ENABLE_INTERACTIONS_PROFILE_OPTION_2]
    .map((option) => getUserProfileOption(option))
    .find(Boolean);

/**
 * Interactions need both their feature and a profile option of "Y" or "yes" in upper or lower
 * case; emails need only their feature. If either lookup of a feature fails, the whole promise
 * rejects.
 */
export async function findEditRights(): Promise<EditRights> {
  const features = services.FeatureDefinitionProvider.getInstance();
  const [wrapUps, emails] = await Promise.all(
    ['wrapUps', 'conversationMessages'].map((name) => features.getFeature(name)),
  );
  return {
    interactions: Boolean(wrapUps) && /^(y|yes)$/i.test(findInteractionsOption() ?? ''),
    emails: Boolean(emails),
  };
}

/** Users can't change marketing interactions, or emails that the server has collected. */
export function isEditable({ objectType, object, activityPanelFields }: Activity, rights: EditRights): boolean {
  // `editInteractionAction` passes the `puid` to the form to identify the entry, so there is
  // nothing to edit without it.
  if (!object.puid) return false;
  if (objectType === 'Interaction') return rights.interactions && !activityPanelFields.feedItemInteractionSourceCd;
  return objectType === 'ConversationMessage' && rights.emails && activityPanelFields.feedItemEnableMessageEdit;
}
