/*
 * Speaks to the assistant through a replaced microphone and checks that the recognised text
 * appears in the conversation and is answered with choices. The server is told beforehand what it
 * will have understood, so the sound itself doesn't matter.
 */
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

test('a salesperson asks the assistant by voice', () =>
  runJourney(async ({ page, server }) => {
    // The machine has no microphone, so the page gets a tone instead.
    await page.addInitScript(() => {
      navigator.mediaDevices.getUserMedia = async () => {
        const context = new AudioContext();
        const tone = context.createOscillator();
        const output = context.createMediaStreamDestination();
        tone.connect(output);
        tone.start();
        return output.stream;
      };
    });
    server.assistant.spokenText = 'Show me creamery accounts';
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await page.getByRole('button', { name: 'Assistant', exact: true }).click();
    const microphone = page.getByRole('button', { name: 'Speak', exact: true });
    await microphone.click();
    await page.getByRole('log', { name: 'Assistant' }).getByText('Show me creamery accounts').waitFor();
    await page.getByRole('button', { name: 'Choice #2' }).waitFor();
    // The button must have switched itself off, as nobody pressed it a second time.
    expect(await microphone.getAttribute('aria-pressed')).toBe('false');
    // Status 101 is the switch to a WebSocket. Exactly one such connection may have been opened.
    expect(server.requests.to('GET /voice/*')).toMatchObject([{ status: 101 }]);
  }));
