import { createRef } from 'react';
import { createRoot } from 'react-dom/client';
import { DialogHost } from '../../src/app/DialogHost.tsx';
import { BarcodeCamera } from '../../src/phone/BarcodeCamera.tsx';
import { browserPhone } from '../../src/phone/browser/browserPhone.ts';
import { installPhone, type Phone } from '../../src/phone/phone.ts';
import { WebPage, type WebPageHandle } from '../../src/phone/WebPage.tsx';

/** The part of the phone layer that the tests use, without the app around it. */
export interface PhoneUnderTest {
  phone: Phone;
  /**
   * Shows a page and returns the first `count` texts that it posts. Calls `window.test.ask` once the page has loaded.
   */
  showPage(html: string, count: number): Promise<string[]>;
  readBarcode(): Promise<string>;
}

declare global {
  interface Window {
    underTest: PhoneUnderTest;
  }
}

const phone = browserPhone({});
installPhone(phone);
const root = createRoot(document.getElementById('root')!);
root.render(<DialogHost />);

window.underTest = {
  phone,
  showPage: (html, count) =>
    new Promise((resolve) => {
      const page = createRef<WebPageHandle>();
      const posted: string[] = [];
      const onMessage = (text: string) => {
        posted.push(text);
        if (posted.length === count) resolve(posted);
      };
      root.render(
        <WebPage
          ref={page}
          label="Page"
          html={html}
          onMessage={onMessage}
          onLoaded={() => page.current?.run({ owner: 'test', operation: 'ask', values: ['free'] })}
          style={{ height: 200 }}
        />,
      );
    }),
  readBarcode: () =>
    new Promise((resolve) => {
      root.render(<BarcodeCamera reason="" onRead={resolve} frameColor="#FFFFFF" style={{ height: 300 }} />);
    }),
};
