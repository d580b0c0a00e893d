/*
 * Builds the cards for screens, lists, suggestions, company news and report charts. The functions
 * are synchronous: they take data that the host has already fetched and return translated text and
 * icons. Suggestions and news are cut down to their first entry, and give undefined if there is
 * none, unless users are choosing their cards. A chart card is returned in any case, with or
 * without its chart.
 */
import { say } from '../../../i18n/homeCards.ts';
import { findTranslation } from '../../../i18n/translate.ts';
import { toNewsLink } from '../../../navigation/newsLink.ts';
import { shapeLumafactData } from '../../../templates/companyNews.ts';
import { readOpenSuggestions } from '../../../templates/suggestions/salesSuggestions.ts';
import { getSuggestionItemKey } from '../../../templates/suggestions/suggestionCards.ts';
import { iconMapping } from '../../../vocabulary/iconMapping.ts';
import { type Card, textOf } from './card.ts';
import { type CardData, type CardSetting, type CompanyNewsItem, type ReportChartItem, rowsOf } from './item.ts';

/** Returns a card that has no data, and only opens a screen. */
const entryCard = (type: string, icon: string | undefined, header: string, title: string): Card => ({
  type,
  icon,
  header,
  title,
  label: title,
});

export const aroundMeCard = () =>
  entryCard('aroundMe', iconMapping.aroundMe, say('labels.aroundMe'), say('home.AROUND_ME_TEXT'));

export function reportsCard(): Card {
  const type = 'dataVisualizationConfigs';
  return entryCard(type, iconMapping.entities[type], say('labels.BIREPORTS'), say('home.MY_REPORTS'));
}

/**
 * A missing label becomes an empty header, not undefined. The icon in the data wins over the one
 * for the record type.
 */
export const listCard = ({ label = '', icon }: CardData, resource: string): Card => ({
  type: resource,
  icon: icon ?? iconMapping.entities[resource],
  header: label,
  label,
});

/**
 * Returns a card with the first open suggestion. If there is none, returns a card only for the view where users choose
 * their cards.
 */
export function suggestionCard(data: CardData, showHideView: boolean): Card | undefined {
  // Takes the first open suggestion, so once it's dismissed and new rows arrive, the next one
  // moves up.
  const [suggestion] = readOpenSuggestions(rowsOf(data));
  const type = 'salesSuggestions';
  const commonMembers = { type, icon: iconMapping.salesSuggestions, header: say('labels.recommendation') };
  if (!suggestion) {
    return showHideView ? { ...commonMembers, label: '', title: say('home.PERSONALIZE_HOME_NO_RECO') } : undefined;
  }
  return {
    ...commonMembers,
    label: say('accessibility.SUGGESTION_CARD'),
    title: suggestion.subject,
    subtitle: suggestion.reason,
    itemKey: getSuggestionItemKey(suggestion, type),
  };
}

/**
 * Returns a card with the first news item. If there is none, returns a card only for the view where users choose their
 * cards.
 */
export function companyNewsCard(
  { homeObject, OrganizationName, accountScore, accountTier }: CompanyNewsItem,
  setting: CardSetting | undefined,
  showHideView: boolean,
): Card | undefined {
  // A label id in the setting replaces the default key even if it has no translation. The header
  // is then empty.
  const header = findTranslation(setting?.labelIds?.header ?? 'home.COMPANY_NEWS') ?? '';
  const commonMembers = { type: 'lumafact', icon: 'news', header, label: '' };
  const [first] = shapeLumafactData(homeObject?.data);
  if (!first)
    return showHideView ? { ...commonMembers, title: say('home.PERSONALIZE_HOME_LUMAFACT_NO_NEWS') } : undefined;
  // The link counts all entries, while `news` has just the first: three entries give one headline
  // and a 3 in the link. A score of 80 and the tier "A" read "80 - A", and if one is missing, the
  // other stands without a dash.
  return {
    ...commonMembers,
    link: say('home.LUMAFACT_VIEW_ALL', homeObject?.data?.entries?.length),
    news: {
      company: textOf(OrganizationName),
      headline: textOf(first.title),
      url: toNewsLink(first.url),
      standing: [accountScore, accountTier].map(textOf).filter(Boolean).join(' - '),
      source: textOf(first.source),
      age: say(first.daysAgo === 1 ? 'labels.DAY_AGO' : 'labels.DAYS_AGO', first.daysAgo),
    },
  };
}

/**
 * Names by chart code. A code that isn't listed leaves the card without a header and an icon.
 */
const chartLookup: Readonly<Record<string, string | undefined>> = {
  CRV_AREA: 'Area',
  CRV_BAR: 'Bar',
  CRV_BUBBLE: 'Bubble',
  CRV_COMBO: 'Combo',
  CRV_DONUT: 'Donut',
  CRV_FUNNEL: 'Funnel',
  CRV_PIE: 'Pie',
  CRV_SCATTER: 'Scatter',
};

/**
 * Returns a card with a report's chart. Without data, the card says why. In the view where users choose their cards, it
 * has no chart.
 */
export function reportChartCard(item: ReportChartItem, isOnline: boolean, showHideView: boolean): Card {
  // The configuration may be missing. Name and code are then empty texts, and the lookup below
  // finds nothing.
  const configuration = item.chartConfiguration?.peek();
  const name = textOf(configuration?.ReportConfigName);
  const code = textOf(configuration?.ChartType);
  const typeName = chartLookup[code];
  // "CRV_PIE" gives the header "Pie Chart" and the icon under the key "crv_pie", since the icons
  // are looked up in lower case.
  const card = {
    type: 'visualization',
    icon: typeName && iconMapping.dataVisualizationConfigs.ChartType[code.toLowerCase()],
    header: typeName ? `${typeName} Chart` : '',
    label: name && say('accessibility.VISUALIZATION_CHART', name),
    title: name,
  };
  const items = item.chartData?.peek();
  // Must come before the test for a connection, so that data already at hand is drawn offline too.
  if (configuration && items?.length && !showHideView) return { ...card, chart: { report: configuration, items } };
  if (!isOnline) {
    const title = configuration ? name : say('errorMessages.NO_CONNECTION');
    // With a known report, the title is its name and the subtitle repeats it in the message.
    // Otherwise the title reports the lost connection, and the subtitle speaks of the report in
    // general terms.
    const subtitle = say('biReports.NOT_AVAILABLE_OFFLINE_MESSAGE', name || say('biReports.THIS_REPORT'));
    return { ...card, title, subtitle };
  }
  if (showHideView) return card;
  // Reached online, if either the configuration or the rows to draw are missing.
  return { ...card, subtitle: say('errorMessages.BIREPORT_DETAIL_NO_RESULTS') };
}
