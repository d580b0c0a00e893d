import { Composite } from 'kxs/kxcomposite';
import type { HomeCardEvents, HomeCardProperties } from './contract.ts';
import { metadata } from './metadata.ts';
import view from './view.html?raw';
import { homeCardViewModel } from './viewModel.ts';
import '../shared/styles.css';
import './styles.css';

export { readCardHead } from './buildCard.ts';
export type { CardActionDetail, CardButtonActionDetail, HomeCardProperties, SuggestionAction } from './contract.ts';
export type { CardData, CardLists, CardPage, CardSetting, HomeCardItem } from './item.ts';

/**
 * Card of the home page, built from data that its host has fetched. It has no margin, and takes no room if there's
 * nothing to show. The `item` depends on the type of card:
 *
 * - records: `{ data: { ...state.home[resource].data, cardSetting } }`
 * - "salesSuggestions": `{ data: { rows: state.list[key].data, cardSetting } }`
 * - "aroundMe", "dataVisualizationConfigs": `{ data: { cardSetting } }`
 * - a setting of the type "list": `{ data: { cardSetting, label, icon } }`
 * - a report's chart: `{ type: 'visualization', id, chartConfiguration, chartData, objectResourceName }`
 * - "lumafact": `{ cardSetting, homeObject, OrganizationName, accountTier, accountScore }`, with `resourceName`
 */
export interface HomeCardElement extends HTMLElement, HomeCardProperties {}

export type HomeCardEvent<Type extends keyof HomeCardEvents> = CustomEvent<HomeCardEvents[Type]>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-home-card': HomeCardElement;
  }
}

Composite.register('kx-vkm-home-card', { view, viewModel: homeCardViewModel, metadata });
