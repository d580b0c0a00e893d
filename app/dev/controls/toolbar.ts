/*
 * Renders toolbars and button sets from one view string, which is compiled, copied and bound
 * instead of being assigned as markup. Shared strings hold the buttons and options, so the same
 * set can appear in a toolbar, alone and disabled. Only the attributes of the surrounding element
 * differ.
 */
import 'kxs/kxbutton';
import 'kxs/kxbuttonset';
import 'kxs/kxmenubutton';
import 'kxs/kxtoolbar';
import { compileView } from 'kxs/kxbinding';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import type { Piece } from '../piece.ts';

const icon = (name: string) => `<span slot="startIcon" class="vkm-icon" aria-hidden="true">${name}</span>`;

const period = `<kx-option value="day">Day</kx-option><kx-option value="week">Week</kx-option>
  <kx-option value="month">Month</kx-option>`;
/**
 * These options show only an icon, which is hidden from screen readers, so the aria-label is their
 * only name.
 */
const kinds = `<kx-option value="calls" aria-label="Calls">${icon('phone')}</kx-option>
  <kx-option value="mail" aria-label="Mail">${icon('email')}</kx-option>
  <kx-option value="tasks" aria-label="Tasks" disabled>${icon('task')}</kx-option>`;

const buttons = `
  <kx-button>${icon('phone')}Call</kx-button>
  <kx-button display="icons">${icon('email')}Mail</kx-button>
  <kx-button disabled>${icon('trash')}Delete</kx-button>`;

/**
 * A set with one choice takes a plain value such as "week". A set with several takes a JSON array,
 * so its attribute is in single quotes to leave the double quotes to the JSON.
 */
const view = `
  <h3>Toolbar: Tab reaches it, arrow keys move between its buttons</h3>
  <kx-toolbar aria-label="Visit">${buttons}
    <kx-buttonset-one aria-label="Period" value="week">${period}</kx-buttonset-one>
    <kx-buttonset-many aria-label="Kinds" value='["mail"]'>${kinds}</kx-buttonset-many>
    <kx-menu-button>More<kx-menu slot="menu"><kx-option>Log a call</kx-option></kx-menu></kx-menu-button>
  </kx-toolbar>
  <h3>With outlined buttons</h3>
  <kx-toolbar aria-label="Account" chroming="outlined">${buttons}</kx-toolbar>
  <h3>Select one, select several, disabled</h3>
  <div class="workbench-row">
    <kx-buttonset-one aria-label="Period" value="day">${period}</kx-buttonset-one>
    <kx-buttonset-many aria-label="Kinds" value='["calls","mail"]'>${kinds}</kx-buttonset-many>
    <kx-buttonset-one aria-label="Period" disabled value="day">${period}</kx-buttonset-one>
  </div>`;

export const piece: Piece = {
  title: 'Toolbars and button sets',
  isBound: true,
  render(host) {
    // Buttons inherit their toolbar's `chroming` only in views with bindings.
    const copy = compileView(HtmlUtils.stringToNodeArray(view)).copy();
    // The content is inserted first and bound afterwards.
    host.append(copy.content);
    // The view has no expressions that read data, so an empty object is enough. The result of bind
    // goes back to the caller of render.
    return copy.bind({ $data: {} });
  },
};
