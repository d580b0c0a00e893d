/*
 * Shows checkbox sets and radio sets in a range of states, built from markup strings and grouped
 * under headings. Two option lists are shared between them: a single option that acts as a switch,
 * and three weekdays. The local show function turns markup into elements and adds them to the
 * host. The button at the end validates whatever sets the host holds at the moment of the click.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxcheckboxset';
import 'kxs/kxradioset';
import './textFields.css';

/**
 * Wednesday is disabled and has a long label, so every set with this list also shows a blocked
 * option and how a long text fits.
 */
const days = `<kx-option value="mon">Monday</kx-option><kx-option value="tue">Tuesday</kx-option>
  <kx-option value="wed" disabled>Wednesday, when the plant is closed for the yearly maintenance</kx-option>`;
const critical = '<kx-option value="true">Critical deal</kx-option>';

export const piece: Piece = {
  title: 'Choices',
  render(host) {
    const show = (title: string, ...markup: readonly string[]) => {
      const container = make('div', { className: 'workbench-fields' });
      container.innerHTML = markup.join('');
      host.append(make('h3', {}, title), container);
    };
    // A checkbox set takes its value as a JSON array even for one option. The attribute stands in
    // single quotes because the array itself needs double quotes.
    show(
      'A single option is a switch: off, on, disabled, disabled and on, read only, required',
      `<kx-checkboxset>${critical}</kx-checkboxset>`,
      `<kx-checkboxset value='["true"]'>${critical}</kx-checkboxset>`,
      `<kx-checkboxset disabled>${critical}</kx-checkboxset>`,
      `<kx-checkboxset disabled value='["true"]'>${critical}</kx-checkboxset>`,
      `<kx-checkboxset readonly value='["true"]'>${critical}</kx-checkboxset>`,
      `<kx-checkboxset required>${critical}</kx-checkboxset>`,
    );
    show(
      'Several choices',
      `<kx-checkboxset label-hint="Visits" value='["mon"]'>${days}</kx-checkboxset>`,
      `<kx-checkboxset label-hint="Visits" class="kx-choice-direction-row" value='["mon"]'>${days}</kx-checkboxset>`,
      `<kx-checkboxset label-hint="Visits" class="kx-choice-direction-row" readonly value='["mon", "tue"]'>${days}</kx-checkboxset>`,
    );
    show(
      'One of several',
      `<kx-radioset label-hint="Next visit" value="mon">${days}</kx-radioset>`,
      `<kx-radioset label-hint="Next visit" required>${days}</kx-radioset>`,
      `<kx-radioset label-hint="Next visit" readonly value="tue">${days}</kx-radioset>`,
    );
    const check = () => {
      for (const tag of ['kx-checkboxset', 'kx-radioset'] as const) {
        // void discards what validate returns, so the loop moves on without waiting for a result.
        for (const element of host.querySelectorAll(tag)) void element.validate();
      }
    };
    host.append(
      make('button', { type: 'button', className: 'vkm-button workbench-fields-check', onclick: check }, 'Check all'),
    );
  },
};
