/*
 * Shows date, date with time, and time fields in several states. Each field starts as markup,
 * which the field function turns into an element before it sets properties that an attribute
 * cannot carry, such as a converter instance. The local show function then puts a group of these
 * elements under a heading.
 */
import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { BridgedElement } from 'kxs/kxcustomelement';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxdatetimepicker';
import './textFields.css';

const longDate = new IntlDateTimeConverter({ dateStyle: 'long' });

/**
 * Parses the markup in a detached div and takes its first element; appending that element later
 * moves it out of the div. Empty markup or a plain HTML element fails the instanceof test and
 * throws, with the markup in the message, before setProperties is called.
 */
function field(markup: string, properties: Readonly<Record<string, unknown>> = {}): HTMLElement {
  const host = make('div');
  host.innerHTML = markup;
  const [element] = host.children;
  if (!(element instanceof BridgedElement)) throw new Error(`${markup} is not an element of the framework`);
  element.setProperties(properties);
  return element;
}

export const piece: Piece = {
  title: 'Date and time fields',
  render(host) {
    const show = (title: string, ...fields: readonly HTMLElement[]) =>
      host.append(make('h3', {}, title), make('div', { className: 'workbench-fields' }, ...fields));
    // Attribute text that is inserted into the tags below. Fields without it keep the default way
    // to open the picker, as the one labelled "Opens on a tap" does.
    const onIcon = 'date-picker.show-on="image"';
    show(
      'Days',
      field(`<kx-input-date label-hint="Expected close" value="2026-02-27" ${onIcon}></kx-input-date>`, {
        converter: longDate,
      }),
      field(`<kx-input-date label-hint="Next visit" ${onIcon}></kx-input-date>`),
      field(`<kx-input-date label-hint="Created" value="2026-01-12" readonly></kx-input-date>`),
      field(`<kx-input-date label-hint="Closed" value="2026-03-01" disabled></kx-input-date>`),
      field(`<kx-input-date label-hint="Opens on a tap" value="2026-03-10" required></kx-input-date>`),
      field(`<kx-input-date label-hint="Up to 20 March 2026, with weeks" value="2026-03-10" max="2026-03-20"
        date-picker.week-display="number" ${onIcon}></kx-input-date>`),
    );
    show(
      'Days with a time',
      field(`<kx-input-date-time label-hint="Start" value="2026-03-10T09:30:00" ${onIcon}></kx-input-date-time>`),
      field(`<kx-input-date-time label-hint="End" ${onIcon}></kx-input-date-time>`),
      field(`<kx-input-date-time label-hint="Modified" value="2026-03-01T17:20:00" readonly></kx-input-date-time>`),
    );
    // A time value has no date part and starts with T. The increment is written as hours, minutes,
    // seconds and milliseconds, so 01:30:00:000 is one hour and a half.
    show(
      'Times',
      field(`<kx-input-time label-hint="Call at" value="T14:05:00" time-picker.show-on="image"
        time-picker.footer-layout="now"></kx-input-time>`),
      field(`<kx-input-time label-hint="Every hour and a half" time-picker.show-on="image"
        time-picker.time-increment="01:30:00:000"></kx-input-time>`),
    );
  },
};
