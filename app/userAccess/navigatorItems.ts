import { log, services } from 'vkcore';
import { say } from '../i18n/objects.ts';
import { findTranslation, type KeyOf } from '../i18n/translate.ts';
import { findIcon } from '../icons/names.ts';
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

/** Destination in the menu: an object type, "home", "salesSuggestions", "settings", or a web address. */
export type NavigationItem =
  | (Pick<EntityDetails, 'name' | 'label' | 'icon'> & Partial<EntityDetails> & { readonly isWebLinkFeature?: never })
  | WebLinkItem;

/** Details by object type, in the order of the menu. */
export type NavigationFeatures = Readonly<Record<string, EntityDetails>>;

/** Key in the application cache. */
const featuresKey = 'navigationFeaturesMap';

type Feature = Awaited<ReturnType<services.FeatureDefinitionProvider['getAllActiveFeatures']>>[number];

async function getActiveFeatures(): Promise<readonly Feature[]> {
  try {
    return await services.FeatureDefinitionProvider.getInstance().getAllActiveFeatures();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read the features for the menu: ', error);
    return [];
  }
}

/** Companies that wrap up calls as interactions see call reports only if new features are enabled. */
function isHiddenFeature({ featureRestResource }: Feature): boolean {
  return (
    featureRestResource === 'callReports' &&
    isWrapUpAppointmentPOEnabled() &&
    readDeveloperSettings().enableNewFeatures !== true
  );
}

/**
 * Returns the features that the user can access. Excludes the others from the global search until the application
 * definition is reloaded.
 */
async function getFeaturesOfUser(): Promise<readonly Feature[]> {
  const roles = getRolesInfo();
  const isForUser = ({ showOnNavigator, assignedRoles = [] }: Feature) =>
    showOnNavigator !== false && (assignedRoles.length === 0 || hasIntersection(assignedRoles, roles));
  const features = (await getActiveFeatures()).filter((feature) => !isHiddenFeature(feature));
  for (const feature of features) if (!isForUser(feature)) feature.enableGlobalSearch = false;
  return features.filter(isForUser);
}

/** Skips object types whose details can't be read. `getEntityDetails` has logged the error. */
async function describe(features: readonly Feature[]): Promise<NavigationFeatures> {
  const objectTypes = features
    .filter((feature) => !feature.isWebLinkFeature)
    .map((feature) => feature.featureRestResource);
  const details = await Promise.allSettled(objectTypes.map((objectType) => getEntityDetails(objectType)));
  return Object.fromEntries(
    details.flatMap((result, at) => (result.status === 'fulfilled' ? [[objectTypes[at], result.value]] : [])),
  );
}

/** If a link has no translated label, its ID without the five-character prefix is shown. */
function webLinkItem({ id, name, icon, link = '' }: Feature): readonly WebLinkItem[] {
  try {
    const label = findTranslation(`labels.weblink_${id}_label_c`) ?? id.slice(5);
    return [
      {
        name,
        icon: findIcon(icon) ?? 'external_link',
        label,
        link: fillWebLink(link, getUserInfo),
        isWebLinkFeature: true,
      },
    ];
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`Failed to read the address of the web link "${id}": `, error);
    return [];
  }
}

/** Labels of the items that don't come from the application definition. */
const fixedItemLabels = {
  home: 'home.HOME_LABEL',
  salesSuggestions: 'labels.recommendations',
  settings: 'settings.SETTINGS',
} as const satisfies Readonly<Record<string, KeyOf<typeof say>>>;

const fixedItem = (name: keyof typeof fixedItemLabels): NavigationItem => ({
  name,
  icon: iconMapping[name],
  label: say(fixedItemLabels[name]),
});

export const isFixedItem = ({ name }: NavigationItem): boolean => Object.hasOwn(fixedItemLabels, name);

/** Returns the items of the menu. The home page shows only those from the application definition. */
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
    fixedItem('home'),
    ...items,
    ...(hasSuggestions ? [fixedItem('salesSuggestions')] : []),
    fixedItem('settings'),
  ];
}

/** Returns the object types among the menu items. */
export async function getNavigationFeatures(): Promise<NavigationFeatures> {
  const cache = ApplicationCacheService.getInstance();
  if (!cache.contains(featuresKey)) await getItems(true);
  return cache.get<NavigationFeatures>(featuresKey) ?? {};
}
