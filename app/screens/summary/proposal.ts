/*
 * Downloads the proposal document of an order, then mails it or hands it over as a download.
 * `fetchProposalDocumentFile` checks whether it can start and guards against a second run, while
 * `#fetch` requests the file, reads the result from the store and names the document. The order is
 * looked up at each use, so the page may replace its row in the meantime.
 */
import { observable } from 'kxs/kxobservable';
import { actions, log, type model, state, util } from 'vkcore';
import { showAlert, showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/recordSummary.ts';
import { mailDownload, urlAsyncResponse } from '../../recordActions/urlAsyncResponse.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { makeItem } from '../../templates/templateItem.ts';

/**
 * Part of the address that leads to the web application's sign-in. It's removed, because the user is already signed in.
 */
const signInPath = 'sso/saml_request.jsp?RelayState=';

/** The proposal document of a sales order. */
export class Proposal {
  /** The card is the same for every proposal. */
  readonly item = makeItem({ itemKey: { name: 'OrderHeaderId' } });
  /**
   * Also serves as a lock: while it's true, further taps are ignored.
   */
  readonly showSaveProgress = observable(false);

  constructor(
    private readonly visit: ScreenVisit,
    private readonly findOrder: () => model.Row | undefined,
  ) {}

  /** Handles "shareAction" and "downloadAction". */
  async fetchProposalDocumentFile(actionTarget: string): Promise<void> {
    const url = String(this.findOrder()?.get('ProposalUrl') ?? '').replace(signInPath, '');
    if (!url || this.showSaveProgress.peek()) return;
    if (util.Utility.isOffline()) {
      showAlert({ title: say('labels.ERROR'), message: say('attachment.NO_INTERNET') });
      return;
    }
    // Must be set before the first `await`, or a quick second tap would start another download.
    this.showSaveProgress.value = true;
    try {
      await this.#fetch(url, actionTarget);
    } catch (error) {
      log.VKCoreLogger.getLogger().error('summary: cardButtonAction', error);
    } finally {
      // Also runs after errors and early returns. Otherwise, the lock would block every later
      // attempt.
      this.showSaveProgress.value = false;
    }
  }

  async #fetch(url: string, actionTarget: string): Promise<void> {
    const { stateId } = this.visit;
    await state.store.dispatch(actions.urlDownload(stateId, { objectName: 'SalesOrders', urlDownloadQuery: { url } }));
    // The user may have left the page during the download, and should then get neither a message
    // nor a share sheet.
    if (this.visit.isOver) return;
    const { data, error } = state.store.getState().urlDownload[stateId] ?? {};
    if (error || !data) {
      showMessage({ message: say('attachment.FETCH_FAILED'), type: 'MESSAGE_TYPE_ERROR' });
      return;
    }
    const name = `${say('labels.quoteProposal')} ${this.findOrder()?.get('OrderNumber') ?? ''}`.trim();
    // An order number can contain characters that file names can't: "12/7" becomes "12-7".
    const file = `${name.replace(/[\\/:*?"<>|]/g, '-')}.pdf`;
    // Every target other than "shareAction" counts as a download.
    if (actionTarget === 'shareAction') await mailDownload(data, file, 'subject : Proposal Document');
    else await urlAsyncResponse(data, file);
  }
}
