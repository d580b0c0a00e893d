/*
 * Shows form layouts with columns that depend on the width, with fields that span columns, and
 * with labels at the start. The first and last reuse the same fields with another label position,
 * so they can be compared directly.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxformlayout';
import 'kxs/kxinputtext';
import 'kxs/kxlabelvalue';

/**
 * The label of the read-only value needs its own mapping: "inside" becomes "top", and every other
 * edge becomes "start". For fields('provided') the inputs thus get "provided" and the value gets
 * "start".
 */
const fields = (edge: string) => `
  <kx-input-text label-hint="Name" label-edge="${edge}" value="Freezer retrofit, Mallow plant"></kx-input-text>
  <kx-input-text label-hint="Account" label-edge="${edge}" value="Ballymore Creamery"></kx-input-text>
  <kx-input-text label-hint="Comments" label-edge="${edge}" required></kx-input-text>
  <kx-label-value label-edge="${edge === 'inside' ? 'top' : 'start'}"><span slot="label">Owner</span>
    <span slot="value">Niamh Doyle</span></kx-label-value>`;

export const piece: Piece = {
  title: 'Form layout',
  render(host) {
    const show = (title: string, markup: string) => {
      const container = make('div', {});
      container.innerHTML = markup;
      host.append(make('h3', {}, title), container);
    };
    show('As many columns as fit', `<kx-form-layout max-columns="3">${fields('inside')}</kx-form-layout>`);
    // The street has a colspan of 2 in a layout of two columns, so it fills a row and leaves city
    // and country to share the next.
    show(
      'Fields across several columns',
      `<kx-form-layout columns="2">
        <kx-input-text label-hint="Street" label-edge="inside" colspan="2" value="12 Harbour Row"></kx-input-text>
        <kx-input-text label-hint="City" label-edge="inside" value="Cobh"></kx-input-text>
        <kx-input-text label-hint="Country" label-edge="inside" value="Ireland"></kx-input-text></kx-form-layout>`,
    );
    show('Labels at the start', `<kx-form-layout label-edge="start">${fields('provided')}</kx-form-layout>`);
  },
};
