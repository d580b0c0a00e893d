import '../controls/switcher/switcher.ts';
