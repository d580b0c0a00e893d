/*
 * Finds the records to which the user can add shared files or notes. `search` clears the list and
 * dispatches a request, and the answer arrives through the store, where the constructor follows
 * both the recent records and the search results of this visit. Each change there runs
 * `#showAnswer`, which turns the rows into cards, hands them to the selection and sets the status.
 * Creating cards is asynchronous, so an answer is shown only if no newer one or new search has
 * overtaken it.
 */
import { LatestRequest } from 'kxs/kxlatestanswer';
import { observable } from 'kxs/kxobservable';
import { actions, log, type model, services, state } from 'vkcore';
import { type ResultCard, ResultCards, typeOf } from '../../kestrix-composites/kx-vkm/ask-corvane/resultCards.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import { makeOwnField } from '../../records/form/ownField.ts';
import type { RecordSelection } from '../../records/list/recordSelection.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import { isRowUpdatable } from '../../templates/contextualActions.ts';
import { checkUserAccessPrivileges } from '../../userAccess/userSettings.ts';

export interface OfferedRecord extends ResultCard {
  /** The type of the record, shown as a line on its card. */
  readonly quaternaryItem: LayoutField;
}

function makeLine(text: string): LayoutField {
  const line = { ...makeOwnField({ name: 'objectName', label: text, displayType: 'text' }), showLabel: false };
  line.value.value = text;
  return line;
}

/** Returns whether records of a type can have files, and also notes if `hasNotes` is true. */
export async function canHaveSharedItems(type: string, hasNotes: boolean): Promise<boolean> {
  const provider = await services.AttachmentsProvider.getInstance();
  // Files are required in either case, so a type that can have notes but no files is refused.
  if ((await provider.getChildAttachmentNameByObjectName(type)) === null) return false;
  return !hasNotes || (await provider.getChildNoteNameByObjectName(type)) !== null;
}

/** Records that the user can choose from: recently opened ones, or those with the searched text. */
export class FoundRecords {
  readonly cards = observable<readonly OfferedRecord[]>([]);
  readonly status = observable<state.Verdict>('waiting');

  readonly #cards = new ResultCards();
  #searchText = '';
  /** Detects outdated answers: a new one may arrive while cards are being created for the previous one. */
  readonly #latest = new LatestRequest();

  constructor(
    private readonly visit: ScreenVisit,
    private readonly selection: RecordSelection,
    private readonly hasNotes: boolean,
  ) {
    const { stateId } = visit;
    visit.follow(
      ({ shareList }) => shareList[stateId],
      () => this.#showAnswer(),
    );
    visit.follow(
      ({ search }) => search[stateId],
      () => this.#showAnswer(),
    );
  }

  /** Searches all types unless some are given. */
  search(searchText: string, resourceNames: readonly string[] | undefined): void {
    const { stateId } = this.visit;
    this.#searchText = searchText;
    // Must happen before the list is cleared. Otherwise cards still being created for the previous
    // search could fill it again.
    this.#latest.invalidate();
    this.cards.value = [];
    this.status.value = 'waiting';
    void state.store.dispatch(
      searchText
        ? actions.searchObjects(stateId, null, { searchText, resourceNames })
        : actions.fetchShareList(stateId),
    );
  }

  async #showAnswer(): Promise<void> {
    const { shareList, search } = state.store.getState();
    // Both entries can exist for the same visit. The current search text decides which counts, so
    // a late list of recent records can't replace search results.
    const entry = (this.#searchText ? search : shareList)[this.visit.stateId];
    if (!state.isAnswered(entry)) return;
    // Only the device knows which records the user has opened.
    const isLocalOnly = !this.#searchText;
    const isLatest = this.#latest.start();
    try {
      const cards = await this.#makeCards(entry.data?.rows ?? []);
      // Checked after the wait, because a newer answer may have started or the screen may have
      // closed in the meantime.
      if (!isLatest() || this.visit.isOver) return;
      this.cards.value = cards;
      this.selection.showOn(
        cards.map(({ item }) => item),
        this,
      );
      // The verdict is based on the cards and not on the rows. If 5 rows arrive and none may be
      // updated, the list counts as having 0 records.
      this.status.value = verdictOf({ ...entry, data: { rows: cards } }, isLocalOnly);
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to show the records for shared items: ', error);
      // Cards that are already visible stay, along with their status. An outdated failure changes
      // nothing.
      if (isLatest() && this.cards.peek().length === 0) this.status.value = 'empty';
    }
  }

  async #makeCards(rows: readonly model.Row[]): Promise<readonly OfferedRecord[]> {
    // Access is checked once per type: 30 rows of 2 types need 2 checks instead of 30.
    const types = [...new Set(rows.map(typeOf))];
    const areAllowed = await Promise.all(
      types.map(
        async (type) => checkUserAccessPrivileges(type, 'update') && (await canHaveSharedItems(type, this.hasNotes)),
      ),
    );
    // `areAllowed` has the order of `types`, so the same index refers to the same type.
    const allowedTypes = new Set(types.filter((_, at) => areAllowed[at]));
    const allowedRows = rows.filter((row) => allowedTypes.has(typeOf(row)) && isRowUpdatable(row));
    const cards = this.#cards.make(await this.#cards.keepReadable(allowedRows), this.#searchText);
    return cards.map((card) => ({ ...card, quaternaryItem: makeLine(this.#cards.labelOf(typeOf(card.row))) }));
  }
}
