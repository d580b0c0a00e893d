export { putFingerDown } from '../testing/finger.ts';
export { useTestPage } from '../testing/testPage.ts';
