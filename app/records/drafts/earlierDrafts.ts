import { log, offline, Runtime } from 'vkcore';
import { isValues } from '../../templates/record.ts';
import type { WayBack } from '../saving/refusedSave.ts';
import { type DraftScreen, unpackDraft } from './screenDraft.ts';
import { isOfThisRun } from './unsavedScreens.ts';

const readEarlierDrafts = async (): Promise<readonly offline.Draft[]> =>
  (await offline.readDrafts()).filter((draft) => !isOfThisRun(draft));

type OpenedForm = Pick<DraftScreen, 'name' | 'parameters' | 'opener'>;

/** Returns the same text for two visits to the same form of the same record. */
function identify({ name, parameters, opener }: OpenedForm): string {
  const [objectName, type, childName, childObject]: readonly unknown[] = [
    'objectName',
    'type',
    'childName',
    'childObject',
  ].map((key) => Reflect.get(parameters, key));
  const child = isValues(childObject) ? childObject.name : childName;
  const { primaryKey } = opener?.getDefinition().typeDefinition ?? {};
  return JSON.stringify([name, objectName, type, child, primaryKey, String(opener?.getPrimaryKeyValue())]);
}

/** Whether the draft began with this form. The user may have opened others from there. */
async function beganWith(form: OpenedForm, { data }: offline.Draft): Promise<boolean> {
  const [first] = (await unpackDraft(data).catch(() => undefined)) ?? [];
  return first !== undefined && identify(first) === identify(form);
}

/** A picker only gets records from the form that it has opened itself. */
const isOfPicker = ({ pickedFor, parameters }: DraftScreen): boolean => {
  const context: unknown = Reflect.get(parameters, 'contextParams');
  return pickedFor !== undefined || (isValues(context) && context.pickerStateId !== undefined);
};

/** Offers to restore drafts from earlier runs of the app, the oldest first. */
class EarlierDrafts {
  #remainingDrafts: Promise<readonly offline.Draft[]> | undefined;
  #isAsking = false;
  /** Keys of the drafts that the user was asked about when opening their form again. */
  readonly #offeredOnForms = new Set<string>();

  async offer(until: AbortSignal): Promise<void> {
    this.#remainingDrafts ??= readEarlierDrafts();
    const [draft] = await this.#remainingDrafts;
    if (!draft || until.aborted || this.#isAsking) return;
    this.#isAsking = true;
    until.addEventListener('abort', () => {
      this.#isAsking = false;
    });
    const { askAboutDraft } = await import('./draftQuestion.ts');
    if (await askAboutDraft(draft, { until, onAnswer: () => this.#skip(draft) })) return;
    this.#skip(draft);
    this.#isAsking = false;
    await this.offer(until);
  }

  /** The user may have closed the question on the home page to look at something first. */
  async offerOnForm(describe: () => DraftScreen, until: AbortSignal): Promise<void> {
    for (const draft of await readEarlierDrafts()) {
      const form = describe();
      if (this.#offeredOnForms.has(draft.key) || isOfPicker(form) || !(await beganWith(form, draft))) continue;
      const { askAboutDraft } = await import('./draftQuestion.ts');
      if (until.aborted || describe().isUnsaved) return;
      this.#offeredOnForms.add(draft.key);
      if (await askAboutDraft(draft, { until, onAnswer: () => this.#skip(draft), replacesForm: true })) return;
    }
  }

  /** Doesn't ask about the draft again until the next start, except on its form. */
  #skip({ key }: offline.Draft): void {
    this.#remainingDrafts = this.#remainingDrafts?.then((drafts) => drafts.filter((draft) => draft.key !== key));
  }
}

async function tryToOffer(offer: (drafts: EarlierDrafts) => Promise<void>): Promise<void> {
  const { ended } = Runtime.current;
  try {
    await offer(Runtime.current.getOfUser(EarlierDrafts));
  } catch (error) {
    if (!ended.aborted) log.VKCoreLogger.getLogger().error('Failed to offer a draft: ', error);
  }
}

/** Asks the user about a draft while a screen is shown. Never rejects. */
export const offerDraft = (until: AbortSignal): Promise<void> => tryToOffer((drafts) => drafts.offer(until));

/** Asks the user about a draft of the form that they have just opened. Never rejects. */
export const offerDraftOfForm = (describe: () => DraftScreen, until: AbortSignal): Promise<void> =>
  tryToOffer((drafts) => drafts.offerOnForm(describe, until));

/** Removes the drafts of a form that must not be saved twice, such as the report of a call. */
export async function removeDraftsOfForm({ visit, row: opener }: WayBack): Promise<void> {
  if (!visit) return;
  const form = { ...visit, opener };
  for (const draft of await readEarlierDrafts()) if (await beganWith(form, draft)) await offline.removeDraft(draft.key);
}
