import '../controls/button/button2.tsx';
