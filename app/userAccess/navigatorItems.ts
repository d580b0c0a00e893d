import { log, services } from 'vkcore';
import { say } from '../i18n/objects.ts';
import { findTranslation, type KeyOf } from '../i18n/translate.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { readDeveloperSettings } from '../shell/developerSettings.ts';
import { iconMapping } from '../vocabulary/iconMapping.ts';
import { type EntityDetails, getEntityDetails } from './entityDetails.ts';
import { isNewRecommendationEnabled, isSalesSuggestionsEnabled } from './featureSwitches.ts';
import { getRolesInfo, getUserInfo, hasIntersection, isWrapUpAppointmentPOEnabled } from './userSettings.ts';
import { fillWebLink } from './webLink.ts';

export interface WebLinkItem {
  readonly name: string;
  readonly label: string;
  readonly icon?: string | undefined;
  readonly link: string;
  readonly isWebLinkFeature: true;
}

/** A place that the menu leads to: an object type, "home", "salesSuggestions", "settings", or an address of the web. */
export type NavigationItem =
  | (Pick<EntityDetails, 'name' | 'label' | 'icon'> & Partial<EntityDetails> & { readonly isWebLinkFeature?: never })
  | WebLinkItem;

/** By object type, in the order of the menu. */
export type NavigationFeatures = Readonly<Record<string, EntityDetails>>;

/** Key of the application cache. */
const featuresKey = 'navigationFeaturesMap';

type Feature = Awaited<ReturnType<services.FeatureDefinitionProvider['getAllActiveFeatures']>>[number];

async function getActiveFeatures(): Promise<readonly Feature[]> {
  try {
    return await services.FeatureDefinitionProvider.getInstance().getAllActiveFeatures();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('The features of the navigator could not be read: ', error);
    return [];
  }
}

/** Where calls are wrapped up as interactions, reports of calls are only for those who try new features. */
function isHeldBack({ featureRestResource }: Feature): boolean {
  return (
    featureRestResource === 'callReports' &&
    isWrapUpAppointmentPOEnabled() &&
    readDeveloperSettings().enableNewFeatures !== true
  );
}

/** What the user does not get here is not found by the global search either, until the definition is reloaded. */
async function getFeaturesOfUser(): Promise<readonly Feature[]> {
  const roles = getRolesInfo();
  const isForUser = ({ showOnNavigator, assignedRoles = [] }: Feature) =>
    showOnNavigator !== false && (assignedRoles.length === 0 || hasIntersection(assignedRoles, roles));
  const features = (await getActiveFeatures()).filter((feature) => !isHeldBack(feature));
  for (const feature of features) if (!isForUser(feature)) feature.enableGlobalSearch = false;
  return features.filter(isForUser);
}

/** Without those that could not be read, which was logged where it failed. */
async function describe(features: readonly Feature[]): Promise<NavigationFeatures> {
  const objectTypes = features
    .filter((feature) => !feature.isWebLinkFeature)
    .map((feature) => feature.featureRestResource);
  const details = await Promise.allSettled(objectTypes.map((objectType) => getEntityDetails(objectType)));
  return Object.fromEntries(
    details.flatMap((result, at) => (result.status === 'fulfilled' ? [[objectTypes[at], result.value]] : [])),
  );
}

/** Without a text of its own, a link is called by its id, which begins with a prefix of five characters. */
function webLinkItem({ id, name, icon, link = '' }: Feature): readonly WebLinkItem[] {
  try {
    const label = findTranslation(`labels.weblink_${id}_label_c`) ?? id.slice(5);
    return [{ name, icon, label, link: fillWebLink(link, getUserInfo), isWebLinkFeature: true }];
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`The web link "${id}" has no usable address: `, error);
    return [];
  }
}

const fixedItem = (name: 'home' | 'salesSuggestions' | 'settings', labelKey: KeyOf<typeof say>): NavigationItem => ({
  name,
  icon: iconMapping[name],
  label: say(labelKey),
});

/** What the user can go to. The home page lists only what the application definition has. */
export async function getItems(isForHome = false): Promise<readonly NavigationItem[]> {
  const features = await getFeaturesOfUser();
  const details = await describe(features);
  ApplicationCacheService.getInstance().set(featuresKey, details);
  const items = features.flatMap<NavigationItem>((feature) =>
    feature.isWebLinkFeature ? webLinkItem(feature) : (details[feature.featureRestResource] ?? []),
  );
  if (isForHome) return items;
  const hasSuggestions = (await isNewRecommendationEnabled()) && (await isSalesSuggestionsEnabled());
  return [
    fixedItem('home', 'home.HOME_LABEL'),
    ...items,
    ...(hasSuggestions ? [fixedItem('salesSuggestions', 'labels.recommendations')] : []),
    fixedItem('settings', 'settings.SETTINGS'),
  ];
}

/** The object types among the items of the navigator. */
export async function getNavigationFeatures(): Promise<NavigationFeatures> {
  const cache = ApplicationCacheService.getInstance();
  if (!cache.contains(featuresKey)) await getItems(true);
  return cache.get<NavigationFeatures>(featuresKey) ?? {};
}
