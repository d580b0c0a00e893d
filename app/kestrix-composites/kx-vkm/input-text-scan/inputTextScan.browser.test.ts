/*
 * Checks in a real browser that a scan changes the field like typing does, and that a cancelled
 * scan changes nothing. The first test writes a small picture, lets the fake camera answer with
 * its address and stubs the barcode detector, all before it presses the button. The second test
 * prepares no photo, which counts as a cancelled scan.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Runtime } from 'vkcore';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { phone, show } = useElementPage();
const place = { root: 'temp', path: 'code.png' } as const;

// Removes the stubbed detector, so that it can't reach a later test.
afterEach(() => vi.unstubAllGlobals());

/** Simulates a photo in which the web view detects this barcode. */
async function photograph(rawValue: string): Promise<void> {
  const { files, fileUrls } = Runtime.current.platform;
  const picture = new OffscreenCanvas(1, 1);
  // Chromium refuses to convert a canvas without a rendering context to a blob, so one is
  // requested although nothing is drawn.
  picture.getContext('2d');
  await files.write(place, await picture.convertToBlob());
  phone().camera.answer(() => ({ path: fileUrls.of(place) }));
  const Detector = class {
    static getSupportedFormats = async () => ['ean_13'];
    detect = async () => [{ rawValue }];
  };
  vi.stubGlobal('BarcodeDetector', Detector);
}

it('stores a scanned text as if the user had typed it', async () => {
  const item = makeField('Serial', 'old');
  const events = collectEvents(await show('kx-vkm-input-text-scan', { item }), 'valueChange');
  await photograph('5391234');
  await press('Scan barcode');
  await expect.element(page.getByRole('textbox')).toHaveValue('5391234');
  expect(events[0]).toEqual(['valueChange', { name: 'Serial', value: '5391234', userActionUpdate: true }]);
  expect(item.props.touched.peek()).toBe(true);
});

it('keeps its value when the user cancels the scan', async () => {
  const item = makeField('Serial', 'old');
  const events = collectEvents(await show('kx-vkm-input-text-scan', { item }), 'valueChange');
  await press('Scan barcode');
  // Nothing signals that an event stays away, so this leaves time for an unwanted one.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect([events, item.value.peek(), item.props.touched.peek()]).toEqual([[], 'old', false]);
});
