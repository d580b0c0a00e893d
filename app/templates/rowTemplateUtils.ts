import { Config } from 'kxs/kxconfig';
import { cards } from '../i18n/cards.ts';

export { getContextualActionsToBeRendered, getCreateEnabledForChild, isRowUpdatable } from './contextualActions.ts';
export { isDoNotCallEnabled, isDoNotEmailEnabled } from './doNotContact.ts';
export { populateRowDataIntoListTemplate } from './fillList.ts';
export { getFormattedItemValue } from './formatValue.ts';
export { updateSyncStatusForDetail, updateSyncStatusForList } from './syncStatus.ts';

void Config.addStrings({ root: cards });
