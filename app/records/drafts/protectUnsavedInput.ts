import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { assistantForm } from '../../templates/suggestions/assistantHandover.ts';
import { joinNames } from '../form/contactName.ts';
import type { WayBack } from '../saving/refusedSave.ts';
import type { ScreenVisit } from '../screenVisit.ts';
import { offerDraftOfForm } from './earlierDrafts.ts';
import type { DraftScreen } from './screenDraft.ts';
import { storeInputOf } from './unsavedScreens.ts';

/** Description of a screen and its input, created each time the draft is stored. */
interface ScreenDescription extends Pick<DraftScreen, 'form' | 'written' | 'pickedFor' | 'isUnsaved' | 'title'> {
  /** Added to the parameters with which the screen was opened. */
  readonly parameters?: object;
  /** Defaults to the record for which the screen was opened. */
  readonly opener?: DraftScreen['opener'];
}

/**
 * Call this as soon as the user can type on a screen. From then on, their input survives the end of the app. If an
 * earlier run has ended on the same form, asks whether to continue with its draft.
 */
export function protectUnsavedInput(
  screen: ScreenVisit,
  { visit, row }: WayBack,
  describe: () => ScreenDescription,
): void {
  if (!visit) return;
  const describeScreen = (): DraftScreen => {
    const { parameters, opener = row, form, title, ...others } = describe();
    const namedRow = form?.row ?? opener;
    // A new contact has no full name yet.
    const { type, resource = '', child } = assistantForm.peek(visit.id) ?? {};
    const record = getParentRecordName(namedRow) || joinNames(namedRow?.currentValues ?? {});
    return {
      name: visit.name,
      parameters: { ...visit.parameters, ...parameters },
      opener,
      form,
      ...others,
      assistantForm: type && { type, resource, child },
      title: record ? `${title}: ${record}` : title,
    };
  };
  storeInputOf(screen, visit.id, describeScreen);
  void offerDraftOfForm(describeScreen, screen.ended);
}
