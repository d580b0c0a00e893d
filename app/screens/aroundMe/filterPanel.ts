/*
 * Passes the user's gestures in the filter sheet on to the filter, and logs most of them. The
 * slider has its own radius, which follows each movement, while the filter's radius changes only
 * when the user completes a change. Opening the sheet and resetting copy the filter's radius back
 * to the slider.
 */
import { observable } from 'kxs/kxobservable';
import { model } from 'vkcore';
import { openActionSheet } from '../../dialogs/dialogUtils.ts';
import { type ControlEvent, isByUser } from '../../kestrix-composites/kx-vkm/shared/field/index.ts';
import { withCheckMark } from '../../records/choosers.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import { maxRadius } from './filterPreferences.ts';
import type { RadiusMetric } from './geo.ts';
import type { NearbyFilter, ResourceOption } from './nearbyFilter.ts';

const subject = 'AROUND_ME';

interface OptionContext {
  readonly data: ResourceOption;
}

/** Handles the user's input in the filter sheet. */
export class FilterPanel {
  /**
   * The same limit that applies when stored preferences are read. A larger radius would be
   * replaced by the default then.
   */
  readonly farthest = maxRadius;
  readonly showFilter = observable(false);
  /** The radius that the slider shows while it moves. */
  readonly shownRadius = observable(0);

  constructor(private readonly filter: NearbyFilter) {}

  /**
   * Copies the radius first, which discards a slider position that never became a change.
   */
  open(): void {
    this.shownRadius.value = this.filter.landingRadius.peek();
    this.showFilter.value = true;
  }

  readonly onRadiusMove = ({ detail }: ControlEvent<number>): void => {
    this.shownRadius.value = detail.value;
  };

  readonly onRadiusChange = (event: ControlEvent<number>): void => {
    // Changes that don't come from the user must not be logged as gestures or written to the
    // filter.
    if (!isByUser(event)) return;
    this.filter.landingRadius.value = event.detail.value;
    this.shownRadius.value = event.detail.value;
    logGesture(Constants.AROUND_ME_QUERY_RADIUS_VALUE_CHANGE, subject);
  };

  readonly useKilometres = () => this.#useMetric('km');
  readonly useMiles = () => this.#useMetric('mi');

  readonly onCheckBoxToggle = (event: Event, { data: option }: OptionContext): void => {
    // Any target other than an input element counts as unticked.
    const isTicked = event.target instanceof HTMLInputElement && event.target.checked;
    this.filter.tick(option, isTicked);
    const change = isTicked ? 'CHECKED' : 'UNCHECKED';
    logGesture(Constants.AROUND_ME_RESOURCE_VALUE_CHANGE, subject, { [option.optionLabel]: change });
  };

  readonly chooseSavedSearch = (_event: Event, { data: option }: OptionContext): void => {
    const { savedSearchList, selectedSavedSearchId, optionLabel, id } = option;
    openActionSheet({
      title: optionLabel,
      items: savedSearchList
        .peek()
        .map((search) => withCheckMark(search, search.value === selectedSavedSearchId.peek())),
      callback: (search) => {
        // Without a chosen search, the previous choice and the tick stay as they are.
        if (!search) return;
        logGesture(model.UserActionType.SAVED_SEARCH_ITEM_ACTION, id);
        // Set before ticking, so that code reacting to the tick finds the new search. Ticking also
        // includes a type that was unticked until now.
        selectedSavedSearchId.value = search.value;
        this.filter.tick(option, true);
      },
    });
  };

  /** Returns the name of the saved search that is chosen for a type. */
  readonly searchNameOf = ({ savedSearchList, selectedSavedSearchId }: ResourceOption): string =>
    savedSearchList.value.find(({ value }) => value === selectedSavedSearchId.value)?.label ?? '';

  readonly resetFilter = (): void => {
    logGesture(Constants.AROUND_ME_RESET_FILTER, subject);
    this.filter.reset();
    // The reset changes only the filter, so the slider has to be updated after it.
    this.shownRadius.value = this.filter.landingRadius.peek();
    void this.filter._storeFilterPreferencesToCache();
  };

  /**
   * Changes the unit but keeps the number: 25 miles become 25 km, which is a search radius of
   * 15.625 miles.
   */
  #useMetric(metric: RadiusMetric): void {
    this.filter.landingRadiusMetric.value = metric;
    logGesture(Constants.AROUND_ME_METRIC_VALUE_CHANGE, subject);
  }
}
