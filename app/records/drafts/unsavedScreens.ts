import { log, offline, Runtime } from 'vkcore';
import { askToDiscard } from '../../dialogs/askToDiscard.ts';
import { leaveAllScreens, returnToScreen } from '../../navigation/actionHandler.ts';
import { VkRouter } from '../../shell/router.ts';
import { commitFocusedFieldInPlace } from '../form/commitFocusedField.ts';
import type { ScreenVisit } from '../screenVisit.ts';
import { type DraftScreen, packDraft } from './screenDraft.ts';

interface UnsavedScreen {
  readonly describe: () => DraftScreen;
  /** True if the input is already saved or queued, so that it needs no draft. */
  isStored: boolean;
}

/** Milliseconds between the first keystroke or tap and storing the draft, also while the user goes on typing. */
const storeDelay = 2000;

/** Drafts with more characters aren't stored while the user is typing, because packing them would slow down typing. */
const maxLengthWhileTyping = 500_000;

/**
 * Stores unsaved input on the device, so that the next start can restore it. Phones may end apps in the background at
 * any time to free memory, and a page may crash.
 */
class UnsavedScreens {
  /** Screens by state ID, in the order in which they were opened. */
  #screens = new Map<string, UnsavedScreen>();
  /** Key of this run's draft. Later runs have greater keys. */
  #key = String(Date.now());
  /**
   * Text of the draft that was stored last. Undefined if storing it failed: the device may still have an older draft.
   */
  #storedText: string | undefined = '';
  /** True if the device is full, or if another browser tab uses its database. */
  #hasFailed = false;

  constructor(private readonly runtime: Runtime) {
    const { platform, ended } = runtime;
    runtime.provide(leaveAllScreens, (proceed) => {
      const [unsaved] = this.#findUnsaved();
      if (!unsaved) return proceed();
      const [stateId, title] = unsaved;
      // The user may have opened other records from the form, and no longer think of it.
      const isVisible = stateId === runtime.get(VkRouter).getCurrentStateId();
      const keep = (isChosen: boolean) => isChosen && returnToScreen(stateId);
      askToDiscard({ ended }, proceed, keep, isVisible ? undefined : title);
    });
    const unsubscribe = platform.appLife.on('activeChange', ({ active }) => !active && this.#storeWithFocusedField());
    let timer: ReturnType<typeof setTimeout> | undefined;
    const storeLater = () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        this.storeDraft();
      }, storeDelay);
    };
    ended.addEventListener('abort', () => {
      unsubscribe();
      clearTimeout(timer);
    });
    const storeAfterInput = () => {
      if (this.#screens.size > 0 && (this.#storedText?.length ?? 0) < maxLengthWhileTyping) storeLater();
    };
    // Some controls, such as calendars, stop the clicks that they have handled.
    const options = { signal: ended, passive: true, capture: true };
    for (const event of ['input', 'click']) addEventListener(event, storeAfterInput, options);
    // When the page reloads, "pagehide" alone may come too late to write to the database.
    for (const type of ['beforeunload', 'pagehide']) {
      addEventListener(
        type,
        (event) => {
          this.#storeWithFocusedField();
          // The browser asks before it discards input that can't be stored.
          if (this.#hasFailed && this.#storedText !== '') event.preventDefault();
        },
        { signal: ended },
      );
    }
  }

  /** Key under which the device stores this run's draft. */
  get key(): string {
    return this.#key;
  }

  add(stateId: string, describe: () => DraftScreen): void {
    this.#screens.set(stateId, { describe, isStored: false });
    void this.#checkStorage();
  }

  /**
   * Finds out before the first draft whether the device can store it. A page that reloads can't wait for the answer.
   */
  async #checkStorage(): Promise<void> {
    if (!(await offline.canKeepDrafts())) this.#hasFailed = true;
  }

  /**
   * Call this after reopening the screens of a draft. Uses their stored state until the user sees them again. Takes
   * over the draft's key, so that the draft isn't stored twice.
   */
  resume({ key, data }: offline.Draft, opened: ReadonlyMap<string, DraftScreen>): void {
    this.#store('');
    const screens = [...opened].map(([id, screen]) => [id, { describe: () => screen, isStored: false }] as const);
    const earlierScreens = [...this.#screens].filter(([id]) => !opened.has(id));
    this.#screens = new Map([...earlierScreens, ...screens, ...this.#screens]);
    [this.#key, this.#storedText] = [key, data];
  }

  setStored(stateId: string, isStored: boolean): void {
    const screen = this.#screens.get(stateId);
    if (screen) screen.isStored = isStored;
    this.storeDraft();
  }

  /** Returns the screens with unsaved input to which the user can still go back. The last one comes first. */
  #findUnsaved(): readonly (readonly [stateId: string, title: string])[] {
    const { localStore } = this.runtime.get(VkRouter);
    return [...this.#screens]
      .filter(([stateId, { isStored }]) => localStore.get(stateId) && !isStored)
      .flatMap(([stateId, { describe }]) => {
        const { isUnsaved, title } = describe();
        return isUnsaved ? [[stateId, title] as const] : [];
      })
      .reverse();
  }

  /** Stores the unsaved input of all screens to which the user can still go back. */
  storeDraft(): void {
    // When the app ends, its screens close. Their input must stay stored, since the user hasn't left them.
    if (this.runtime.ended.aborted) return;
    const { localStore } = this.runtime.get(VkRouter);
    for (const stateId of this.#screens.keys()) if (!localStore.get(stateId)) this.#screens.delete(stateId);
    this.#store(this.#packScreens());
  }

  #storeWithFocusedField(): void {
    commitFocusedFieldInPlace();
    this.storeDraft();
  }

  /** Omits forms that are done. Otherwise, the next start would open them again as if they weren't saved. */
  #packScreens(): string {
    try {
      const screens = [...this.#screens.values()].flatMap(({ describe, isStored }) => (isStored ? [] : [describe()]));
      const count = screens.findLastIndex(({ isUnsaved }) => isUnsaved) + 1;
      return count > 0 ? packDraft(screens.slice(0, count)) : '';
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to pack a draft: ', error);
      return '';
    }
  }

  /** If the device is full, the next keystroke, tap or switch to the background tries again. */
  async #writeDraft(text: string): Promise<void> {
    this.#hasFailed = !(await offline.keepDraft(this.#key, text));
    if (this.#hasFailed && this.#storedText === text) this.#storedText = undefined;
  }

  #store(text: string): void {
    if (text === this.#storedText) return;
    this.#storedText = text;
    if (text) void this.#writeDraft(text);
    else void offline.removeDraft(this.#key);
  }
}

const getUnsavedScreens = () => Runtime.current.get(UnsavedScreens);

/** Call this when the user can type on a screen. From then on, their input survives the end of the app. */
export function storeInputOf(screen: ScreenVisit, stateId: string, describe: () => DraftScreen): void {
  const screens = getUnsavedScreens();
  screens.add(stateId, describe);
  screen.onEnd(() => screens.storeDraft());
}

/** Call this after the screens of a draft have been reopened. `opened` contains them by their new state IDs. */
export const resumeDraft = (draft: offline.Draft, opened: ReadonlyMap<string, DraftScreen>): void =>
  getUnsavedScreens().resume(draft, opened);

export const isOfThisRun = ({ key }: offline.Draft): boolean => getUnsavedScreens().key === key;

/** Sets whether a screen's input is saved or queued. If so, it needs no draft. */
export const setInputStored = (stateId: string, isStored: boolean): void =>
  getUnsavedScreens().setStored(stateId, isStored);
