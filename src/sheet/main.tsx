/*
 * Starts the sheet in a browser. Settings and phone come before rendering, so components find both
 * in place from their first render.
 */
import { createRoot } from 'react-dom/client';
import { browserPhone } from '../phone/browser/browserPhone.ts';
import { installPhone } from '../phone/phone.ts';
import { applyServedSettings } from '../phone/serviceAddresses.ts';
import { Sheet } from './Sheet.tsx';

// A missing element and an empty one both fall back to '{}', which keeps JSON.parse from throwing.
applyServedSettings(JSON.parse(document.getElementById('served-settings')?.textContent || '{}'));
installPhone(browserPhone({}));
createRoot(document.getElementById('root')!).render(<Sheet />);
