/*
 * Derives what a row shows from its activity, and turns a tap into either an expanded email or an
 * event for the parent. The computed fields follow the element's properties, so only `isExpanded`
 * is state of the row itself. Expanding an email also requests its thread. The thread's emails and
 * loading state live in the item's details, from where they reach `emails` and `threadState`.
 */
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { computed, observable } from 'kxs/kxobservable';
import { say } from '../../../i18n/activityStream.ts';
import { describePendingTime, formatActivityTime, isPastDue } from '../activity-stream/feed/activityTime.ts';
import { getThreadedEmails } from '../activity-stream/feed/thread.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { getInitials } from '../shared/initials.ts';
import { openTappedLink, richText } from '../shared/richText.ts';
import type { ActivityItemProperties } from './index.ts';

export class ActivityItemViewModel implements ViewModel<ActivityItemProperties> {
  readonly isExpanded = observable(false);

  readonly fields = computed(() => this.context.properties.item?.activityPanelFields);
  readonly details = computed(() => this.fields.value?.feedItemEmailDetails);
  readonly isLink = computed(() => this.context.properties.item?.navigationInfo.isDrillable === true);
  readonly time = computed(() => {
    const { value: fields } = this.fields;
    if (!fields) return '';
    return this.context.properties.isPending ? describePendingTime(fields) : fields.feedItemTimestamp;
  });
  readonly isLate = computed(() =>
    Boolean(this.context.properties.isPending && this.fields.value && isPastDue(this.fields.value)),
  );
  /** Lines below the title. */
  readonly lines = computed(() => {
    const { feedItemUpdates: updates = [], feedItemSubtitle: subtitle = '' } = this.fields.value ?? {};
    if (updates.length > 0) return updates;
    // Without updates there is at most one line: the subtitle or, if that is empty, the sender of
    // the email. If both are missing, the filter leaves an empty list instead of a blank line.
    return [subtitle || this.details.value?.email.sender].filter(Boolean);
  });
  /** Newest first. The newest email comes with the item itself. */
  readonly emails = computed(() => {
    const { value: details } = this.details;
    return this.isExpanded.value && details ? [details.email, ...details.threads.value] : [];
  });
  readonly threadState = computed(() => this.details.value?.threadState.value ?? 'loaded');

  readonly formatTime = formatActivityTime;
  readonly getInitials = getInitials;
  readonly openTappedLink = openTappedLink;
  readonly richText = richText;
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<ActivityItemProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    // The same element can receive another item, which must not inherit the expanded state of the
    // previous one.
    if (property === 'item') this.isExpanded.value = false;
  }

  /** Called for a tap anywhere in the row. */
  readonly press = (): void => {
    // Email details take precedence, so an email expands even if it also links to a record. A row
    // with neither ignores the tap.
    if (this.details.peek()) this.#toggle();
    else if (this.isLink.peek()) emitEvent(this.context.element, 'openActivity', this.context.properties.item);
  };

  readonly edit = (event: Event): void => {
    // Without this, the tap would also reach `press`, and expand or open the activity.
    event.stopPropagation();
    emitEvent(this.context.element, 'editActivity', this.context.properties.item);
  };

  readonly fetchThread = (): void => {
    const details = this.details.peek();
    // A pending email still expands, but only with what its details already hold.
    if (details && !this.context.properties.isPending) void getThreadedEmails(details);
  };

  /** Adds a space after each comma, so that a long list of addresses can wrap. */
  readonly addressLine = (key: 'TO' | 'CC' | 'BCC', addresses: string): string =>
    addresses && say(`activityStream.${key}`, addresses.replaceAll(',', ', '));

  #toggle(): void {
    this.isExpanded.value = !this.isExpanded.peek();
    // Reads the value after the switch, so collapsing requests nothing, while each expansion calls
    // `fetchThread` again.
    if (this.isExpanded.peek()) this.fetchThread();
  }
}
