/*
 * Starts the desk page: sets the app's colours as CSS variables on the root element, then renders
 * Desk.
 */
import { createRoot } from 'react-dom/client';
import { darkColors, lightColors } from '../app/theme.tsx';
import { Desk } from './Desk.tsx';
import './desk.css';

// The desk has the app's colours.
for (const [name, light] of Object.entries(lightColors)) {
  const dark = darkColors[name as keyof typeof darkColors];
  // With light-dark(), the browser picks the colour by the colour scheme in use, so nothing has to
  // be set again when that changes.
  document.documentElement.style.setProperty(`--${name}`, `light-dark(${light}, ${dark})`);
}

createRoot(document.getElementById('desk')!).render(<Desk />);
