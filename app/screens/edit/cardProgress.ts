/*
 * Turns the scan state of a screen visit into observables for a progress bar. After follow has
 * been called, each update either moves the bar or ends it.
 */
import { observable } from 'kxs/kxobservable';
import { findScanStatus } from '../../device/scanUtils.ts';
import { say } from '../../i18n/scan.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';
import '../../kestrix-composites/kx-vkm/progress-screen/index.ts';

/** Progress bar that replaces the form while a business card is read. */
export class CardProgress {
  readonly isRunning = observable(false);
  readonly progressValue = observable(0);
  readonly progressState = observable('');

  follow(visit: ScreenVisit): void {
    this.#show(0);
    this.isRunning.value = true;
    visit.follow(
      ({ scan }) => scan,
      ({ isDone, percentage = 0 }) => {
        // The scan reports a fraction, so 0.42 is shown as 42, and a missing one counts as 0. Only
        // an explicit false keeps the bar running; an undefined isDone ends it too.
        if (isDone === false) this.#show(Math.round(percentage * 100));
        else this.isRunning.value = false;
      },
    );
  }

  /** The scan ends when the screen is left. */
  readonly ocrCancel = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  #show(percentage: number): void {
    this.progressValue.value = percentage;
    this.progressState.value = say(findScanStatus(percentage));
  }
}
