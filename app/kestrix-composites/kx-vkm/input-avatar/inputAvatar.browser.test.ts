/*
 * Drives the avatar field with a simulated device and checks the picture it shows, its alerts and
 * its childDispatch events. showField mounts a field and returns the list that collects its
 * events, so a test can end by comparing the whole list.
 */
import { observable } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { Runtime } from 'vkcore';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show, phone } = useElementPage();

async function showField(imgValue = '') {
  const item = makeField('PartyName', 'Kim', { imgValue: observable(imgValue) });
  Object.assign(item.props, { childName: 'Pictures' });
  return collectEvents(await show('kx-vkm-input-avatar', { item }), 'childDispatch');
}

async function acceptAlert(message: string) {
  await expect.element(page.getByText(message)).toBeVisible();
  await press('OK');
}

it.each(['Take a photo', 'Choose a photo'])(
  'in a browser, "%s" only explains that it needs the installed app',
  async (source) => {
    // On this platform, the attempt ends at the check for a device, so both sources lead to the
    // same alert and no event follows.
    Object.assign(Runtime.current.platform.device, { platform: 'web' });
    const events = await showField();
    await press('Add photo');
    await press(source);
    await acceptAlert('You can add photos in the installed app, but not in a browser.');
    expect(events).toEqual([]);
  },
);

it('shows a new picture and reports its file, and keeps the picture if the next attempt fails', async () => {
  const picture = page.getByRole('img', { name: 'Attachment' });
  const events = await showField('data:image/gif;base64,R0lGODlhAQABAAAAACw=');
  const url = '/cache/kim.jpg';
  phone().camera.answer(() => ({ path: url }));
  await press('Add Image Avatar');
  await press('Take a photo');
  await expect.element(picture).toHaveAttribute('src', url);
  // From here on, the camera gives no picture, as when the user backs out of it.
  phone().camera.answer(undefined);
  await press('Add Image Avatar');
  await press('Take a photo');
  await acceptAlert('No photo was chosen.');
  phone().permissions.set('photos', 'denied');
  await press('Add Image Avatar');
  await press('Choose a photo');
  await acceptAlert('Allow camera and photo access in your device’s settings.');
  await expect.element(picture).toHaveAttribute('src', url);
  // Three attempts lead to one event, because the failed ones neither replace the picture nor
  // report anything. The title is the part of the path after the last slash.
  expect(events).toEqual([['childDispatch', { name: 'PartyName', url, title: 'kim.jpg', childName: 'Pictures' }]]);
});
