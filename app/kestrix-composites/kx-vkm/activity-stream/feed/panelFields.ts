import type { IconName } from '../../../../icons/names.ts';
import type { EmailDetails } from './email.ts';

/** Fields of an activity that the stream shows. */
export interface ActivityPanelFields {
  readonly feedItemTitle: string;
  readonly feedItemSubtitle: string;
  readonly feedItemIcon: IconName | '';
  /** Day on which a task is due. */
  readonly feedItemTitleDate?: string;
  readonly feedItemTitleDateTime?: string;
  /** The server's label for the date or time above. */
  readonly feedItemLabel?: string;
  /** Time of the activity. For appointments, their start. */
  readonly feedItemTimestamp: string;
  /** Source of a marketing interaction, and direction of a marketing email. */
  readonly feedItemInteractionSourceCd?: string;
  readonly feedItemInteractionDirectionCd?: string;
  /** One line for each changed attribute of a record. */
  readonly feedItemUpdates: readonly string[];
  /** The author's original markup, which must be sanitized before it's shown. */
  readonly feedItemCallNote?: string;
  readonly feedItemEmailDetails?: EmailDetails;
  /** False for emails that the server has collected. Users can only change emails that they logged themselves. */
  readonly feedItemEnableMessageEdit: boolean;
}

export type PanelChanges = Partial<ActivityPanelFields>;
