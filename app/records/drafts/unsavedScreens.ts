import { log, type model, offline, Runtime } from 'vkcore';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { type Visit, VkRouter } from '../../shell/router.ts';
import { takeTextOverInPlace } from '../form/takeTextOver.ts';
import type { WayBack } from '../refusedSave.ts';
import type { ScreenVisit } from '../screenVisit.ts';
import { type LeftScreen, packDraft } from './screenDraft.ts';

/** What a screen says of itself when the app goes to the background. */
interface Written extends Pick<LeftScreen, 'form'> {
  /** Whether going back would ask the user first. */
  readonly isUnsaved: boolean;
  /** What the user knows it by. */
  readonly title: string;
  /** In addition to what the screen was opened with. */
  readonly parameters?: object;
}

interface UnsavedScreen {
  readonly visit: Visit;
  /** The record that it was opened for. */
  readonly opener: model.Row | undefined;
  readonly describe: () => Written;
  /** The device has it by now: it is saved, or waits in the queue. */
  isKept: boolean;
}

const toLeftScreen = ({ visit, opener, parameters, form }: UnsavedScreen & Written): LeftScreen => ({
  name: visit.name,
  parameters: { ...visit.parameters, ...parameters },
  opener,
  form,
});

/**
 * Phones end apps in the background whenever they need the memory. So what the user has written and not saved lies on the
 * device for as long as the app is there, and the next start offers it. A page that lives on needs none of it.
 */
class UnsavedScreens {
  /** By state id, in the order in which they were opened. */
  readonly #screens = new Map<string, UnsavedScreen>();
  /** Of this run. Later ones have greater keys. */
  readonly #key = String(Date.now());
  #isAway = false;
  #stored = '';

  constructor(private readonly runtime: Runtime) {
    const { platform, ended } = runtime;
    const stop = platform.appLife.on('activeChange', ({ active }) => this.#follow(!active));
    ended.addEventListener('abort', stop);
    // A page that is loaded anew ends soon after "pagehide", and its database with it.
    for (const event of ['beforeunload', 'pagehide'])
      addEventListener(event, () => this.#follow(true), { signal: ended });
  }

  add(screen: UnsavedScreen): void {
    this.#screens.set(screen.visit.id, screen);
  }

  setKept(stateId: string, isKept: boolean): void {
    const screen = this.#screens.get(stateId);
    if (screen) screen.isKept = isKept;
    this.renew();
  }

  /** Forgets the screens that no way leads back to. */
  renew(): void {
    // What ends with this run of the app was not left by the user.
    if (this.runtime.ended.aborted) return;
    const { localStore } = this.runtime.get(VkRouter);
    for (const stateId of this.#screens.keys()) if (!localStore.get(stateId)) this.#screens.delete(stateId);
    this.#store(this.#isAway ? this.#write() : '');
  }

  #follow(isAway: boolean): void {
    if (isAway) takeTextOverInPlace();
    this.#isAway = isAway;
    this.renew();
  }

  #write(): string {
    try {
      const screens = [...this.#screens.values()].map((screen) => ({ ...screen, ...screen.describe() }));
      const count = screens.findLastIndex(({ isUnsaved, isKept }) => isUnsaved && !isKept) + 1;
      const left = screens.slice(0, count);
      const last = left.at(-1);
      if (!last) return '';
      const record = getParentRecordName(last.form?.row ?? last.opener);
      return packDraft({ title: record ? `${last.title}: ${record}` : last.title, screens: left.map(toLeftScreen) });
    } catch (error) {
      log.VKCoreLogger.getLogger().error('What the user has written can not be kept: ', error);
      return '';
    }
  }

  #store(text: string): void {
    if (text === this.#stored) return;
    this.#stored = text;
    void (text ? offline.keepDraft(this.#key, text) : offline.removeDraft(this.#key));
  }
}

const unsaved = () => Runtime.current.get(UnsavedScreens);

/** To be called as soon as the user can write on a screen. From then on, the end of the app takes none of that away. */
export function keepUnsaved(screen: ScreenVisit, { visit, row }: WayBack, describe: () => Written): void {
  if (!visit) return;
  const screens = unsaved();
  screens.add({ visit, opener: row, describe, isKept: false });
  screen.own(() => screens.renew());
}

/** Says whether the device has what was written on a screen, which a later start then need not offer. */
export const setKept = (stateId: string, isKept: boolean): void => unsaved().setKept(stateId, isKept);
