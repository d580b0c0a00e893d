import { type model, util } from 'vkcore';
import { openActionSheet } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/recordActions.ts';
import { toMidSentence } from '../i18n/toMidSentence.ts';
import { getLayout, ViewTypes } from '../layout/viewConstructor.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { fillCard } from '../templates/fill/fillList.ts';
import type { SuggestionKey } from '../templates/suggestions/suggestionCards.ts';
import { makeItem } from '../templates/templateItem.ts';
import { noLists } from '../templates/values/listsOfValues.ts';
import { Constants } from '../vocabulary/index.ts';
import {
  handleRecommendationOverlayContactCardActions,
  onActionRecommendation,
  setRecommendationFeedbackResponseCode,
} from './suggestions.ts';

const serviceNames: Readonly<Record<string, string | undefined>> = {
  accounts: 'Account',
  contacts: 'Contact',
  leads: 'Lead',
  opportunities: 'Opportunity',
};

/** Returns the recommendation service's name for an object type. */
export const convertObjectNameToGQLObjectName = (objectName: string): string => serviceNames[objectName] ?? objectName;

/** Record that a recommendation is about, and the screen that shows it. */
export interface RecommendedRecord {
  readonly stateId: string;
  readonly objectName: string;
  readonly labelSingular: string;
  readonly row: model.Row;
  /** Contacts of the record that the screen has loaded. */
  readonly contacts: readonly model.Row[];
}

/** Returns the person to contact about a record: the record itself if it's a contact, or else its primary contact. */
export function retrievePrimaryContactDetails({ objectName, row, contacts }: RecommendedRecord): model.Row | undefined {
  if (objectName === 'contacts') return row;
  const key = row.get('PrimaryContactPartyId') ?? row.get('PrimaryContactId');
  return contacts.find((contact) => util.isSameKey(contact.get('PartyId'), key));
}

/**
 * The user's choice in the sheet with the contact's card: the task, or a button of the card that calls or writes to the
 * contact.
 */
interface OverlayChoice {
  readonly id: string;
  readonly label: string;
  readonly icon?: string;
  readonly actionTargetValue?: string;
}

/**
 * Opens the form that a recommendation proposes. If it proposes a task, first shows the contact, whom the user can also
 * call or write to directly.
 */
export async function followRecommendation(key: SuggestionKey, recommendedRecord: RecommendedRecord): Promise<void> {
  const { stateId, objectName, labelSingular } = recommendedRecord;
  setRecommendationFeedbackResponseCode(
    stateId,
    key.suggestionRow,
    Constants.RECIPIENT_RESPONSE_CODE.VIEWED,
    objectName,
  );
  const openForm = () => onActionRecommendation(stateId, key, objectName);
  const contact = key.userActionResource === 'tasks' ? retrievePrimaryContactDetails(recommendedRecord) : undefined;
  if (!contact || contact.get(Constants.DO_NOT_CONTACT_FIELD) === true) {
    openForm();
    return;
  }
  const [template] = await getLayout('contacts', ViewTypes.LIST);
  if (!template) return;
  const cardItem = makeItem(template);
  fillCard(cardItem, contact, { objectType: 'contacts', lovs: noLists });
  openActionSheet({
    title: say('recommendations.OVERLAY_CARD_TITLE', toMidSentence(labelSingular)),
    items: [{ id: 'TASK', label: say('labels.createTask'), icon: 'task' }],
    options: { displayCard: true, cardItem },
    callback: (choice: OverlayChoice | null) => {
      if (!choice) {
        logGesture(Constants.NAVIGATION_ACTION_RECOMMENDATIONS_OVERLAY_DISMISS, objectName);
        return;
      }
      logGesture(Constants.NAVIGATION_ACTION_RECOMMENDATIONS_OVERLAY_SELECT, objectName, { ACTION: choice.id });
      if (choice.id === 'TASK') openForm();
      else handleRecommendationOverlayContactCardActions(choice, stateId, key.suggestionRow, contact, objectName);
    },
  });
}
