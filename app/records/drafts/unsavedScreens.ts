import { log, offline, Runtime } from 'vkcore';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { debounce } from '../../shell/debounce.ts';
import { VkRouter } from '../../shell/router.ts';
import { commitFocusedFieldInPlace } from '../form/commitFocusedField.ts';
import type { WayBack } from '../saving/refusedSave.ts';
import type { ScreenVisit } from '../screenVisit.ts';
import { type LeftScreen, packDraft } from './screenDraft.ts';

/** What a screen says of itself whenever that is to be kept. */
interface Written extends Pick<LeftScreen, 'form' | 'isUnsaved' | 'title'> {
  /** In addition to what the screen was opened with. */
  readonly parameters?: object;
}

interface UnsavedScreen {
  readonly describe: () => LeftScreen;
  /** The device has it by now: it is saved, or waits in the queue. */
  isKept: boolean;
}

/** Milliseconds without another tap or letter. */
const pause = 2000;

/** Characters. More of them, as with pictures, take so long to pack that people who write would feel it. */
const mostWhileWriting = 500_000;

/**
 * Phones end apps in the background whenever they need the memory, and a page may crash. So what the user has written and
 * not saved lies on the device, and the next start offers it.
 */
class UnsavedScreens {
  /** By state id, in the order in which they were opened. */
  #screens = new Map<string, UnsavedScreen>();
  /** Later runs have greater keys. */
  #key = String(Date.now());
  /** Undefined when the device may have an older text. */
  #stored: string | undefined = '';

  constructor(private readonly runtime: Runtime) {
    const { platform, ended } = runtime;
    const stop = platform.appLife.on('activeChange', ({ active }) => !active && this.#leave());
    const renew = debounce(() => this.renew(), pause);
    ended.addEventListener('abort', () => {
      stop();
      renew.cancel();
    });
    const follow = () => {
      if (this.#screens.size > 0 && (this.#stored?.length ?? 0) < mostWhileWriting) renew();
    };
    for (const event of ['input', 'click']) addEventListener(event, follow, { signal: ended, passive: true });
    // A page that is reloaded ends soon after "pagehide", and its database with it.
    for (const event of ['beforeunload', 'pagehide']) addEventListener(event, () => this.#leave(), { signal: ended });
  }

  /** The key under which the device has what is written in this run. */
  get key(): string {
    return this.#key;
  }

  add(stateId: string, describe: () => LeftScreen): void {
    this.#screens.set(stateId, { describe, isKept: false });
  }

  /**
   * The screens of a draft are open again, the last one on top. Until they speak for themselves, which those below it do
   * only when the user comes back to them, they are as they were left. The draft keeps its place, or it could lie there twice.
   */
  resume({ key, data }: offline.Draft, opened: ReadonlyMap<string, LeftScreen>): void {
    this.#store('');
    const screens = [...opened].map(([id, left]) => [id, { describe: () => left, isKept: false }] as const);
    this.#screens = new Map([...screens, ...this.#screens]);
    [this.#key, this.#stored] = [key, data];
  }

  setKept(stateId: string, isKept: boolean): void {
    const screen = this.#screens.get(stateId);
    if (screen) screen.isKept = isKept;
    this.renew();
  }

  /** Forgets the screens that no way leads back to, and keeps what is written on the others. */
  renew(): void {
    // What ends with this run of the app was not left by the user.
    if (this.runtime.ended.aborted) return;
    const { localStore } = this.runtime.get(VkRouter);
    for (const stateId of this.#screens.keys()) if (!localStore.get(stateId)) this.#screens.delete(stateId);
    this.#store(this.#write());
  }

  #leave(): void {
    commitFocusedFieldInPlace();
    this.renew();
  }

  #write(): string {
    try {
      const screens = [...this.#screens.values()].map(({ describe, isKept }) => {
        const left = describe();
        return { ...left, isUnsaved: left.isUnsaved && !isKept };
      });
      const count = screens.findLastIndex(({ isUnsaved }) => isUnsaved) + 1;
      return count > 0 ? packDraft(screens.slice(0, count)) : '';
    } catch (error) {
      log.VKCoreLogger.getLogger().error('What the user has written can not be kept: ', error);
      return '';
    }
  }

  /** What a full device did not take is tried again with the next letter, tap or way to the background. */
  async #keep(text: string): Promise<void> {
    const isKept = await offline.keepDraft(this.#key, text);
    if (!isKept && this.#stored === text) this.#stored = undefined;
  }

  #store(text: string): void {
    if (text === this.#stored) return;
    this.#stored = text;
    if (text) void this.#keep(text);
    else void offline.removeDraft(this.#key);
  }
}

const unsaved = () => Runtime.current.get(UnsavedScreens);

/** To be called as soon as the user can write on a screen. From then on, the end of the app takes none of that away. */
export function keepUnsaved(screen: ScreenVisit, { visit, row }: WayBack, describe: () => Written): void {
  if (!visit) return;
  const screens = unsaved();
  screens.add(visit.id, () => {
    const { parameters, form, isUnsaved, title } = describe();
    const record = getParentRecordName(form?.row ?? row);
    return {
      name: visit.name,
      parameters: { ...visit.parameters, ...parameters },
      opener: row,
      form,
      isUnsaved,
      title: record ? `${title}: ${record}` : title,
    };
  });
  screen.own(() => screens.renew());
}

/** To be called when the screens of a draft have been opened again, by their new state ids. */
export const resumeDraft = (draft: offline.Draft, opened: ReadonlyMap<string, LeftScreen>): void =>
  unsaved().resume(draft, opened);

/** Whether a draft is of this very run of the app, whose screens still have what is in it. */
export const isOfThisRun = ({ key }: offline.Draft): boolean => unsaved().key === key;

/** Says whether the device has what was written on a screen, which a later start then need not offer. */
export const setKept = (stateId: string, isKept: boolean): void => unsaved().setKept(stateId, isKept);
