import type { IconName } from '../../../../icons/names.ts';
import type { EmailDetails } from './email.ts';

/** What the stream shows of an item. */
export interface ActivityPanelFields {
  readonly feedItemTitle: string;
  readonly feedItemSubtitle: string;
  readonly feedItemIcon: IconName | '';
  /** The day that a task is due. */
  readonly feedItemTitleDate?: string;
  readonly feedItemTitleDateTime?: string;
  /** What the server calls the date or the time above. */
  readonly feedItemLabel?: string;
  /** When it happened, or when an appointment begins. */
  readonly feedItemTimestamp: string;
  /** Where a touch of marketing came from, and which way a marketing e-mail went. */
  readonly feedItemInteractionSourceCd?: string;
  readonly feedItemInteractionDirectionCd?: string;
  /** A line for each change of a record. */
  readonly feedItemUpdates: readonly string[];
  /** Markup as its writer left it, which has to be cleaned before it is shown. */
  readonly feedItemCallNote?: string;
  readonly feedItemEmailDetails?: EmailDetails;
  /** Whether a user wrote the e-mail down themselves, and so can change it. */
  readonly feedItemEnableMessageEdit: boolean;
}

export type PanelChanges = Partial<ActivityPanelFields>;
