/*
 * Shows company news as a list of cards, either for one account or for the accounts of the home
 * page card. Both entry points choose a template and a source of rows and hand them to listNews,
 * which builds the record list and ties its lifetime to the visit. The records are opened when the
 * screen calls start. A tap on a card finds its record again by key and opens the article or the
 * account.
 */
import { model, state } from 'vkcore';
import { say } from '../../i18n/layouts.ts';
import { openWebLink } from '../../kestrix-composites/kx-vkm/shared/externalLinks.ts';
import type { CardSection } from '../../layout/layoutTemplate.ts';
import { getChildLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { toNewsLink } from '../../navigation/newsLink.ts';
import { RecordList } from '../../records/list/recordList.ts';
import { companyNewsSource, memorySource, type RowSource, withoutRepeats } from '../../records/list/rowSource.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { shapeLumafactData } from '../../templates/companyNews.ts';
import { isValues, type Values } from '../../templates/record.ts';
import type { ItemTemplate } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { ShownList } from './shownList.ts';

/**
 * Creates a template for news about several accounts. The company's layouts only have one without the account's name.
 */
function makeHomeTemplate(): CardSection {
  const field = (name: string, rawDisplayType = 'text') => ({
    name,
    rawDisplayType,
    showLabel: false,
    hidden: false,
    readonly: true,
  });
  return {
    kind: 'card',
    templateType: 'mstyle137',
    primaryItem: field('OrganizationName'),
    secondaryItem: field('title'),
    tertiaryItem: field('source'),
    footerItem: field('daysAgo', 'ageInDays'),
    scoreItem: field('AccountScore'),
    tierItem: field('AccountScoringTier'),
  };
}

/** Opens the article, or the summary of the account if the user has tapped that. */
function openNews({ url, accountRow }: Values, { target }: Event): void {
  // A tap inside the element with the class card-view-account goes to the account, a tap elsewhere
  // on the card to the article. If the account area is tapped but the record carries no row,
  // nothing opens.
  if (!(target instanceof Element && target.closest('.card-view-account'))) openWebLink(toNewsLink(url));
  else if (accountRow instanceof model.Row)
    handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, 'accounts', accountRow, Constants.CHILD_LIST_ITEM_ACTION);
}

function listNews(visit: ScreenVisit, template: ItemTemplate, source: RowSource): ShownList {
  // The template is copied, so the caller's object stays as it is. Its key becomes signalId, by
  // which gotoSummary finds the record of the tapped card.
  const records = new RecordList({
    stateId: visit.stateId,
    objectName: 'lumafact',
    template: { ...template, itemKey: { name: 'signalId' } },
  });
  visit.onEnd(() => records.end());
  const label = say('labels.accountNews');
  return {
    entity: { label, labelSingular: label },
    records,
    isChild: true,
    actions: {
      gotoSummary(event, { data }) {
        // The record may have left the list by the time of the tap. Then nothing opens.
        const news = records.findRecord(data.itemKey)?.currentValues;
        if (news) openNews(news, event);
      },
    },
    start: () => records.open(source),
  };
}

/** Lists the news about an account's company. */
export async function openAccountNews(visit: ScreenVisit, objectName: string, account: model.Row): Promise<ShownList> {
  const [template] = await getChildLayout(objectName, 'Lumafact', ViewTypes.LIST);
  if (!template) throw new Error('The layout has no card');
  // An account without a company id passes an empty string, since String(undefined) would pass the
  // text "undefined" as an id.
  return listNews(visit, template, companyNewsSource(visit.stateId, String(account.get('LumafactCompanyId') ?? '')));
}

/** Lists the news that the home page card has fetched, with their accounts. */
export function openHomeNews(visit: ScreenVisit, homeStateId: string): ShownList {
  // Passed on as a function, so the store is read when the source asks for news, not when the list
  // is created. Missing rows or an answer without an entries array count as empty.
  const findNews = () => {
    const { list, lumafact } = state.store.getState();
    const accounts = list[`${homeStateId}-lumafact`]?.data?.rows ?? [];
    const answer = lumafact.homepage?.data;
    const entries: readonly Values[] = isValues(answer) && Array.isArray(answer.entries) ? answer.entries : [];
    // Ids are compared as text, so a row with 42 matches a company with '42'. An entry whose
    // company isn't an object gets no account.
    const findAccount = ({ company }: Values) =>
      accounts.find((row) => isValues(company) && String(row.get('LumafactCompanyId')) === String(company.id));
    // The account is added to a copy of each entry, which leaves the store's state unchanged. It
    // must be called accountRow, the name that openNews reads.
    const news = shapeLumafactData({ entries: entries.map((entry) => ({ ...entry, accountRow: findAccount(entry) })) });
    return withoutRepeats(news.map((each) => ({ currentValues: { ...each } })));
  };
  return listNews(visit, makeHomeTemplate(), memorySource(findNews));
}
