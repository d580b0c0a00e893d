import { Config } from '../../kernel/l10n/config.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { languageTag } from '../../locale/data/languageTag.ts';
import { _minMaxIsoString } from '../../locale/iso/isoLimits.ts';
import { LocaleData } from '../../locale/localeData.ts';
import { timeFormatOf } from './converters.ts';
import { minutesOfDay } from './fieldClock.ts';
import { makeLink, makeNode } from './pickerNodes.ts';
import { isDropdownLayout } from './theme.ts';
import { parseTimeIncrement } from './timeIncrement.ts';
import { TimeWheels } from './timeWheels.ts';
import type { TimeSettings } from './timeWheelsModel.ts';

/** Settings that the wheels need from their field. Times are wall times in the field's time zone. */
export interface TimeRequest {
  readonly wallTime: string;
  readonly min: string | undefined;
  readonly max: string | undefined;
  readonly timeIncrement: string | null | undefined;
  readonly converter: ConverterLike | null;
}

/**
 * Returns a limit in minutes since midnight. Undefined if the limit is on another day. A limit without a date applies
 * to every day.
 */
function limitOn(wallTime: string, limit: string | undefined): number | undefined {
  const limitWithDate = _minMaxIsoString(limit, wallTime);
  return limitWithDate && limitWithDate.split('T')[0] === wallTime.split('T')[0]
    ? minutesOfDay(limitWithDate)
    : undefined;
}

function toSettings({ wallTime, min, max, timeIncrement, converter }: TimeRequest): TimeSettings {
  const tag = languageTag(Config.getLocale());
  const { numberingSystem }: Intl.NumberFormatOptions = converter?.resolvedOptions?.() ?? {};
  return {
    ...timeFormatOf(converter),
    increment: timeIncrement ? parseTimeIncrement(timeIncrement) : { hourIncr: 0, minuteIncr: 1 },
    initial: minutesOfDay(wallTime),
    min: limitOn(wallTime, min),
    max: limitOn(wallTime, max),
    dayPeriods: LocaleData._getCalendarData().dayPeriods.format.wide,
    writeNumber: (value, minimumIntegerDigits) =>
      value.toLocaleString(tag, { minimumIntegerDigits, ...(numberingSystem && { numberingSystem }) }),
  };
}

export interface TimePanelOwner {
  getText(key: string): string;
  getRequest(): TimeRequest;
  /** Returns the current time as a wall time in the field's time zone. */
  getNow(): string;
  hasNowLink(): boolean;
  timeChanged(minutes: number, event: Event): void;
}

/** Wheels for a time, and a link to the current time. */
export class TimePanel {
  readonly element = makeNode('div', { class: 'kx-timepicker-content' });
  readonly #wheels: TimeWheels;

  /** `mobileClass` is only added on phones. */
  constructor(
    private readonly owner: TimePanelOwner,
    private readonly mobileClass: string,
  ) {
    this.#wheels = new TimeWheels({
      names: { h: owner.getText('hour'), m: owner.getText('minute'), a: owner.getText('meridian') },
      turned: (minutes, event) => owner.timeChanged(minutes, event),
    });
  }

  get time(): number {
    return this.#wheels.time;
  }

  open(): void {
    const { classList } = this.element;
    classList.toggle(this.mobileClass, Config.getDeviceRenderMode() === 'phone');
    classList.toggle('kx-timepicker-fixedheight', !isDropdownLayout());
    this.#wheels.open(toSettings(this.owner.getRequest()));
    this.element.replaceChildren(this.#wheels.element);
    this.#updateFooter();
  }

  /** Updates the wheels after a change in the field, without interrupting a user who is turning them. */
  update(): void {
    this.#wheels.update(toSettings(this.owner.getRequest()));
    this.#updateFooter();
  }

  /** Must be called when the panel has become visible. */
  scrollToCurrentTime(): void {
    this.#wheels.scrollToCurrentTime();
  }

  focus(): void {
    this.#wheels.focus();
  }

  /** Stops the wheels, and selects the time that they show. */
  stopAndSelect(event: Event): void {
    this.#wheels.stopAndSelect(event);
  }

  cancelTimers(): void {
    this.#wheels.cancelTimers();
  }

  #updateFooter(): void {
    const footer = this.element.querySelector('.kx-timepicker-footer');
    if (!this.owner.hasNowLink()) footer?.remove();
    else if (!footer) this.element.append(this.#makeFooter());
  }

  #makeFooter(): HTMLElement {
    const link = makeLink('kx-timepicker-now kx-priority-secondary', {}, this.owner.getText('currentTimeText'));
    link.addEventListener('click', (event) => {
      event.preventDefault();
      const minutes = minutesOfDay(this.owner.getNow());
      this.#wheels.show(minutes);
      this.owner.timeChanged(minutes, event);
    });
    return makeNode('div', { class: 'kx-timepicker-footer' }, link);
  }
}
