import { prepareZXingModule, readBarcodes as read } from 'zxing-wasm/reader';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url';

prepareZXingModule({ overrides: { locateFile: () => wasm } });

/** Reads the product barcodes in a picture. Packages often carry other kinds of code next to them. */
export async function readBarcodes(picture: ImageData): Promise<string[]> {
  const found = await read(picture, {
    tryHarder: true,
    tryRotate: true,
    formats: ['EAN13', 'EAN8', 'UPCA', 'UPCE'],
  });
  return found.map(({ text }) => text).filter(Boolean);
}
