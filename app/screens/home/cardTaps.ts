import { model, state } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/home.ts';
import type { CardActionDetail, CardButtonActionDetail } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { findNextAppointment } from '../../kestrix-composites/kx-vkm/home-card/nextAppointment.ts';
import { openWebLink } from '../../kestrix-composites/kx-vkm/shared/externalLinks.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { onActionSuggestion, setSuggestionRecipientResponseCode } from '../../recordActions/suggestions.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { CardEntry } from './cardEntry.ts';

const { LIST_ITEM_ACTION } = model.UserActionType;

const openAsMenu = (name: string) =>
  handleNavigation(Constants.NAVIGATION_ACTION_MENU, name, undefined, LIST_ITEM_ACTION);

function openAppointment(shownAt?: Date): void {
  const row = findNextAppointment(state.store.getState().home.appointments?.data?.rows.rows ?? [], shownAt);
  if (row) handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, 'appointments', row, LIST_ITEM_ACTION);
}

/** Opens an entry of the home list, or a card that is only a link. */
export function openList({ link, resourceName }: CardEntry): void {
  if (link) openWebLink(link);
  else openAsMenu(resourceName);
}

/**
 * Opens the screen that a card leads to. `shownAt` is the time at which the card was filled: its appointment may be over
 * since.
 */
export function openCard(
  { type, header, card, renderList }: CardActionDetail,
  stateId: string,
  user?: model.Row,
  shownAt?: Date,
): void {
  switch (type) {
    case 'salesSuggestions':
      return;
    case 'appointments':
      if (renderList) openAsMenu(type);
      else openAppointment(shownAt);
      return;
    case 'aroundMe':
    case Constants.REPORT_CONFIG_RESOURCE_NAME:
      openAsMenu(type);
      return;
    case 'lumafact': {
      const lumafactObject = { props: { homepage: true, lumafact: true, cardSetting: card, stateId } };
      handleNavigation(Constants.NAVIGATION_ACTION_LUMAFACT_HOMEPAGE_LIST, type, user, undefined, { lumafactObject });
      return;
    }
    default:
      handleNavigation(Constants.NAVIGATION_ACTION_HOME_LIST, type, undefined, LIST_ITEM_ACTION, {
        header,
        homecard: card,
      });
  }
}

/** Resolves when the suggestion's row contains the result. */
export async function answerSuggestion({ action, itemKey }: CardButtonActionDetail, stateId: string): Promise<void> {
  const key = itemKey.peek();
  if (!key) return;
  if (action.id === 'actOnSuggestion') {
    onActionSuggestion(stateId, key, 'home');
  } else if (action.id === 'viewAllSuggestions') {
    logGesture(Constants.HOME_PAGE_VIEW_ALL_RECOMMENDATIONS, 'home');
    handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'salesSuggestions');
  } else {
    const { DISMISSED } = Constants.RECIPIENT_RESPONSE_CODE;
    const isSaved = await setSuggestionRecipientResponseCode(stateId, key.suggestionRow, DISMISSED);
    if (!isSaved) showMessage({ message: say('home.DISMISS_FAILED'), type: 'MESSAGE_TYPE_ERROR' });
  }
}
