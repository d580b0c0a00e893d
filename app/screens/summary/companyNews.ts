import { actions, type model, state } from 'vkcore';
import type { CompanyNewsSection } from '../../layout/layoutTemplate.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { populateLumafactTemplate } from '../../templates/companyNews.ts';
import { isEmpty, isValues, type Values } from '../../templates/record.ts';

const isAnswer = (data: unknown): data is { readonly entries?: readonly Values[] } => isValues(data);

/** True while news may still arrive. If the device has none, the server may still have some. */
export const isNewsAwaited = ({ stage, data }: state.State['lumafact'][string] = {}): boolean =>
  (stage === 'asked' || stage === 'device') && !(isAnswer(data) && data.entries?.length);

/** Shows news about an account's company, if the account has a company id. */
export function loadCompanyNews(visit: ScreenVisit, section: CompanyNewsSection, account: model.Row): void {
  const companyId = account.get('LumafactCompanyId');
  if (isEmpty(companyId)) return;
  const { stateId } = visit;
  // Identifies each card by its URL, so that a tap can open it.
  Object.assign(section, { itemKey: { name: 'url' } });
  const show = (data: unknown) => isAnswer(data) && populateLumafactTemplate(data, section);
  visit.follow(({ lumafact }) => lumafact[stateId]?.data, show);
  // The store may have news from an earlier visit.
  show(state.store.getState().lumafact[stateId]?.data);
  const request = { objectName: 'accounts', lumafactQuery: { companyId: String(companyId), offset: 0 } };
  void state.store.dispatch(actions.fetchLumafact(stateId, request));
}
