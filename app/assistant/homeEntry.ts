import { type bot, screens } from 'vkcore';
import type { HomePayload } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { getItems } from '../userAccess/navigatorItems.ts';

/** The card of the home page for the message's records. Undefined when the user has none for them. */
export async function constructHomeCard({ resourceName, rows }: bot.BotMessage): Promise<HomePayload | undefined> {
  const cards = (await screens.HomePageCardsLoader.getInstance().getHomeQueries()) ?? [];
  // The charts of reports share the name of the card that leads to them.
  const found = cards.find(({ resource, type }) => resource === resourceName && type !== 'visualization');
  if (!found) return undefined;
  const { aggregationField, ...setting } = found;
  // The assistant asks for records, and not for the sums that cards of other types show.
  const hasSum = found.resource === 'opportunities' || Array.isArray(rows?.aggregations);
  const cardSetting = { ...setting, ...(hasSum && aggregationField && { aggregationField }) };
  const item =
    cardSetting.type === 'list' ? (await getItems(true)).find(({ name }) => name === resourceName) : undefined;
  const data = { cardSetting, ...(rows && { rows }), ...(item && { label: item.label, icon: item.icon }) };
  return { isBot: true, data };
}
