export { FilePicker } from '../controls/filepicker/filePicker.tsx';
export type { FilePickerMessage } from '../controls/filepicker/filePickerOptions.ts';
