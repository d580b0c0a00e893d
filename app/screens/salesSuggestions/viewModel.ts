/*
 * Shows the user's suggestions as a list on its own screen. Opening turns the object name of the
 * router state and the default query into a request, builds the list from it, starts it, and then
 * hands its records to `display`. The label and the texts derived from it are empty until the list
 * is published.
 */
import { computed, observable } from 'kxs/kxobservable';
import { say } from '../../i18n/list.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import { ListDisplay } from '../../records/list/listDisplay.ts';
import { listSource } from '../../records/list/rowSource.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { ShownList } from '../childList/shownList.ts';
import { listSuggestions } from '../childList/suggestions.ts';
import '../../kestrix-composites/kx-vkm/card/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/list/recordList.css';

/** Lists all suggestions for the user, no matter which record they are about. */
export default class SalesSuggestionsViewModel extends RecordScreen<'salesSuggestions'> {
  readonly list = observable<ShownList | undefined>(undefined);
  readonly display = new ListDisplay(this.renderState);
  readonly translate = say;

  readonly label = computed(() => this.list.value?.entity.label ?? '');
  readonly slimHeaderProps = computed(() => ({ objectName: 'salesSuggestions', title: { value: this.label } }));
  /**
   * This screen has no search, filters or stored records to report, so the display gets no details
   * to explain an empty list.
   */
  readonly missingPanel = computed(() => this.display.explainMissing({}));
  readonly subject = computed(() => toMidSentence(this.label.value));

  readonly tryAgain = () => this.list.peek()?.records.tryAgain();

  /**
   * Nothing is awaited here, so the visit can't end between these steps and needs no check as in
   * the picker.
   */
  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    const { objectName } = this.routerState;
    const request = { objectName, query: { name: [Constants.DEFAULT_QUERY] } };
    const list = listSuggestions(visit, { objectName, source: listSource(visit.stateId, request) });
    // Started before it is published, so observers of `list` never see it unstarted.
    list.start();
    this.list.value = list;
    this.display.show(visit, list.records, page);
    announce(say('list.SHOWN', toMidSentence(list.entity.label)));
  }
}
