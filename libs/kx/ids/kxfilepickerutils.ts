export { type PickOptions, pickFiles } from '../controls/filepicker/pickFiles.ts';
