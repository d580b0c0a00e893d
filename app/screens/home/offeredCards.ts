import { log, services } from 'vkcore';
import { say } from '../../i18n/home.ts';
import { type CardSetting, readCardHead } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { isRecommendationAllowed } from '../../userAccess/featureSwitches.ts';
import { getItems, type NavigationItem } from '../../userAccess/navigatorItems.ts';
import { getRolesInfo, hasIntersection } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { CardEntry } from './cardEntry.ts';

const defaultRoles = ['CRV_WQF_SALES_REPRESENTATIVE_JOB', 'CRV_WQF_SALES_ADMINISTRATOR_JOB'];

/** Types with their own text in the home list. List cards have such texts for more types. */
const labelledInHomeList = ['tasks', 'callsToLog', 'contacts', 'opportunities'] as const;

/** Creates a card that only opens a list or a web page. */
function createListEntry(
  item: NavigationItem,
  labelled: readonly (typeof Constants.HOME_PAGE_ENTITY_LIST_WITH_LABELS)[number][],
): CardEntry {
  const { name, icon } = item;
  const label = say(`home.${labelled.find((each) => each === name) ?? 'ENTITY_VIEW_LIST_LABEL'}`, item.label);
  const cardSetting = { resource: name, type: 'list' };
  const link = item.isWebLinkFeature ? item.link : undefined;
  return new CardEntry(cardSetting, { header: label, icon }, { data: { cardSetting, label, icon } }, link);
}

/** Returns no card for a type of records that the app doesn't know. */
async function createCardEntry(cardSetting: CardSetting): Promise<readonly CardEntry[]> {
  const item = { cardSetting, data: { cardSetting } };
  try {
    return [new CardEntry(cardSetting, await readCardHead(item, cardSetting), item)];
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`home: Failed to create the card "${cardSetting.resource}": `, error);
    return [];
  }
}

/** The store has one result for each type, so a second card of the same type would show the first one's numbers. */
function isFirstOfType(setting: CardSetting, _: number, settings: readonly CardSetting[]): boolean {
  const usesSharedResult = ({ type }: CardSetting) => type !== 'list' && type !== 'visualization';
  const first = settings.find((each) => each.resource === setting.resource && usesSharedResult(each));
  if (!usesSharedResult(setting) || setting === first) return true;
  log.VKCoreLogger.getLogger().warn(`home: Ignoring a second card for "${setting.resource}"`);
  return false;
}

/** Returns the company's cards for this user, in the company's order. */
export async function readOfferedCards(): Promise<readonly CardEntry[]> {
  const roles = getRolesInfo();
  const isRecommendationFeatureActive = await isRecommendationAllowed();
  const settings = ((await services.AppSettingsProvider.getInstance().getHomePageSettings()) ?? [])
    .filter(({ assignedRoles = defaultRoles }) => hasIntersection(assignedRoles, roles))
    .filter(({ resource }) => resource !== 'salesSuggestions' || isRecommendationFeatureActive)
    .filter(isFirstOfType);
  const lists = settings.some(({ type }) => type === 'list') ? await getItems(true) : [];
  const listCards = ({ resource }: CardSetting) =>
    lists
      .filter(({ name }) => name === resource)
      .map((item) => createListEntry(item, Constants.HOME_PAGE_ENTITY_LIST_WITH_LABELS));
  const entries = settings.map(async (setting) =>
    setting.type === 'list' ? listCards(setting) : createCardEntry(setting),
  );
  return (await Promise.all(entries)).flat();
}

/** Returns an entry for everything that the user can open. Shown to users without cards. */
export async function readHomeList(): Promise<readonly CardEntry[]> {
  return (await getItems(true)).map((item) => createListEntry(item, labelledInHomeList));
}
