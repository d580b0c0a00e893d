import type { activityStream } from './activityStream.ts';
import type { attachment } from './attachment.ts';
import type { calendar } from './calendar.ts';
import type { capture } from './capture.ts';
import type { cards } from './cards.ts';
import type { databaseLoss } from './databaseLoss.ts';
import type { deepLink } from './deepLink.ts';
import type { dialogs } from './dialogs.ts';
import type { drafts } from './drafts.ts';
import type { drawer } from './drawer.ts';
import type { duplicates } from './duplicates.ts';
import type { errorInfo } from './errorInfo.ts';
import type { formatting } from './formatting.ts';
import type { forms } from './forms.ts';
import type { home } from './home.ts';
import type { homeCards } from './homeCards.ts';
import type { layouts } from './layouts.ts';
import type { leadReason } from './leadReason.ts';
import type { list } from './list.ts';
import type { logCall } from './logCall.ts';
import type { login } from './login.ts';
import type { map } from './map.ts';
import type { navigation } from './navigation.ts';
import type { nearby } from './nearby.ts';
import type { note } from './note.ts';
import type { objectives } from './objectives.ts';
import type { objects } from './objects.ts';
import type { outbound } from './outbound.ts';
import type { pendingSync } from './pendingSync.ts';
import type { photo } from './photo.ts';
import type { picker } from './picker.ts';
import type { recordActions } from './recordActions.ts';
import type { recordCard } from './recordCard.ts';
import type { recordSummary } from './recordSummary.ts';
import type { recurrence } from './recurrence.ts';
import type { recurrenceForm } from './recurrenceForm.ts';
import type { relation } from './relation.ts';
import type { reminders } from './reminders.ts';
import type { reports } from './reports.ts';
import type { saving } from './saving.ts';
import type { scan } from './scan.ts';
import type { screenHeader } from './screenHeader.ts';
import type { settings } from './settings.ts';
import type { shareList } from './shareList.ts';
import type { syncBanner } from './syncBanner.ts';

/** All texts of the app. A new topic has to join them, or the compiler refuses its keys. */
type Texts = typeof activityStream &
  typeof attachment &
  typeof calendar &
  typeof capture &
  typeof cards &
  typeof databaseLoss &
  typeof deepLink &
  typeof dialogs &
  typeof drafts &
  typeof drawer &
  typeof duplicates &
  typeof errorInfo &
  typeof formatting &
  typeof forms &
  typeof home &
  typeof homeCards &
  typeof layouts &
  typeof leadReason &
  typeof list &
  typeof logCall &
  typeof login &
  typeof map &
  typeof navigation &
  typeof nearby &
  typeof note &
  typeof objectives &
  typeof objects &
  typeof outbound &
  typeof pendingSync &
  typeof photo &
  typeof picker &
  typeof recordActions &
  typeof recordCard &
  typeof recordSummary &
  typeof recurrence &
  typeof recurrenceForm &
  typeof relation &
  typeof reminders &
  typeof reports &
  typeof saving &
  typeof scan &
  typeof screenHeader &
  typeof settings &
  typeof shareList &
  typeof syncBanner;

/** The key of a text that the app brings, such as "labels.ok". Keys that a company's definition names may be others. */
export type TextKey = { [Group in keyof Texts]: `${Group}.${keyof Texts[Group] & string}` }[keyof Texts];
