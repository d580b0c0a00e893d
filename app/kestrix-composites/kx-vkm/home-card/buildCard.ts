/*
 * Chooses the builder that fits a home page item and returns the card's plain text. The type
 * "list" in the item's setting, or a query name on opportunities, is tested before the switch;
 * otherwise the context's resource name decides. Just tasks and the default case wait for entity
 * details, which supply their labels and icons. `readCardHead` goes through the same choice and
 * keeps the header and the icon.
 */
import { util } from 'vkcore';
import { getEntityDetails, getTypeDefinition } from '../../../userAccess/entityDetails.ts';
import type { Card } from './card.ts';
import type { CardLists, CardSetting, HomeCardItem } from './item.ts';
import { aroundMeCard, companyNewsCard, listCard, reportChartCard, reportsCard, suggestionCard } from './otherCards.ts';
import { appointmentsCard, customCard, pipelineCard, tasksCard } from './recordCards.ts';

/** Properties of the element, besides its item. */
export interface CardContext {
  readonly resourceName: string;
  /**
   * Read for company news. The other cards take the setting in the item's `data`.
   */
  readonly cardSetting?: CardSetting | undefined;
  readonly lovData?: CardLists | undefined;
  readonly showHideView?: boolean | undefined;
}

/** Returns undefined if there's nothing to show. Rejects if the application definition lacks the record type. */
export async function buildCard(item: HomeCardItem, context: CardContext): Promise<Card | undefined> {
  const { resourceName, cardSetting, lovData, showHideView = false } = context;
  const { data = {} } = item;
  // Names the record type of list and custom cards. The branches below test `resourceName`
  // instead, so the two may differ.
  const resource = data.cardSetting?.resource ?? resourceName;
  if (resourceName === 'visualization') return reportChartCard(item, util.Utility.isOnline(), showHideView);
  if (data.cardSetting?.type === 'list') return listCard(data, resource);
  if (resourceName === 'opportunities' && data.cardSetting?.queryName) return pipelineCard(data);
  switch (resourceName) {
    case 'tasks':
      return tasksCard(data, await getEntityDetails('tasks'));
    case 'appointments':
      return appointmentsCard(data, lovData);
    case 'aroundMe':
      return aroundMeCard();
    case 'salesSuggestions':
      return suggestionCard(data, showHideView);
    case 'dataVisualizationConfigs':
      return reportsCard();
    case 'lumafact':
      return companyNewsCard(item, cardSetting, showHideView);
    default:
      return customCard(data, resource, await getTypeDefinition(resource), (await getEntityDetails(resource)).icon);
  }
}

/** Returns the header of a card, for hosts that show a notice instead of its content. Rejects like `buildCard`. */
export async function readCardHead(
  item: HomeCardItem,
  cardSetting: CardSetting,
): Promise<Pick<Card, 'header' | 'icon'>> {
  // Without `showHideView`, a suggestion or news card that has no content would be undefined, and
  // its header and icon would be lost.
  const card = await buildCard(item, { resourceName: cardSetting.resource, cardSetting, showHideView: true });
  // `||` also replaces an empty header, such as that of a list card without a label.
  return { header: card?.header || cardSetting.resource, icon: card?.icon };
}
