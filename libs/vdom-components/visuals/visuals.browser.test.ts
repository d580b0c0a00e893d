/*
 * Renders components into the host element of a shared probe and reads back what the browser made
 * of them: measured widths, class names, roles and text. Drawing again updates the same host, so a
 * test can compare several states one after another.
 */
import { type ComponentChild, createElement, render } from 'preact';
import { expect, test } from 'vitest';
import { EnvironmentProvider } from '../environment/index.ts';
import { FormFieldContext } from '../hooks/index.ts';
import { act, useProbe } from '../hooks/probe.testing.ts';
import { IcoWarningS, iconsThemed } from '../icons/index.ts';
import { HighlightText, Label, LabelValueLayout } from './index.ts';

const page = useProbe();
const draw = (content: ComponentChild) => act(() => render(content, page.host));

// A percentage passes through sizeToCSS, while "60px" is used as plain CSS. Of 200 pixels, 40% are
// 80, which leaves 120.
test.each([
  ['40%', 80],
  ['60px', 60],
])('a label with a width of %s takes %i of 200 pixels, and leaves the rest to its value', (labelStartWidth, width) => {
  page.host.style.width = '200px';
  draw(createElement(LabelValueLayout, { labelEdge: 'start', labelStartWidth }));
  // The result is in document order, so the label's box comes first.
  const boxes = page.host.querySelectorAll<HTMLElement>('.kx-label-box, .kx-value-box');
  expect([...boxes].map(({ offsetWidth }) => offsetWidth)).toEqual([width, 200 - width]);
});

test('a label inside a field shows the state of the field, and errors only if the field is editable', () => {
  // The variant stays "insideError", so only the field's state decides whether the error class
  // appears.
  const read = (value: object) => {
    const label = createElement(Label, { variant: 'insideError' });
    draw(createElement(FormFieldContext.Provider, { value, children: label }));
    return page.host.firstElementChild?.className;
  };
  const filled = 'kx-label kx-label-inside kx-label-editable kx-label-has-value';
  expect(read({ hasValue: true, isFocused: true })).toBe(`${filled} kx-label-focused kx-label-error`);
  expect(read({ hasValue: true, isDisabled: true })).toBe(`${filled} kx-label-disabled`);
  // A read-only field skips the classes for editable labels, including the one for errors.
  expect(read({ isReadonly: true })).toBe('kx-label kx-label-inside kx-label-readonly');
});

test('an icon can have a name, and follows the text direction', () => {
  draw(createElement(IcoWarningS, { accessibleLabel: 'Warning' }));
  expect([page.host.querySelector('svg')?.getAttribute('role'), page.host.textContent]).toEqual(['img', 'Warning']);
  // Icon and size are the same in both drawings, so a different outline can only come from the
  // direction.
  const outlines = (['ltr', 'rtl'] as const).map((direction) => {
    const icon = createElement(iconsThemed.CollapseIcon, { size: '6x' });
    draw(createElement(EnvironmentProvider, { environment: { user: { direction } }, children: icon }));
    return page.host.querySelector('path')?.getAttribute('d');
  });
  expect(outlines[0]).not.toBe(outlines[1]);
});

// The dot is escaped, so "a.b" doesn't match "acb". Case is ignored, but accents aren't: "é" is a
// different character from "e".
test.each([
  ['Alpha beta ALPHA', 'alpha', ['Alpha', 'ALPHA']],
  ['a.b acb', 'a.b', ['a.b']],
  ['café', 'e', []],
])('in "%s", matches of "%s" are highlighted', (text, matchText, expected) => {
  draw(createElement(HighlightText, { matchText, children: text }));
  expect([...page.host.querySelectorAll('mark')].map(({ textContent }) => textContent)).toEqual(expected);
});
