import { prepareZXingModule, readBarcodes as read } from 'zxing-wasm/reader';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url';

prepareZXingModule({ overrides: { locateFile: () => wasm } });

/** The codes in a picture, as texts. */
export async function readBarcodes(picture: ImageData): Promise<string[]> {
  const found = await read(picture, { tryHarder: true, tryRotate: true });
  return found.map(({ text }) => text).filter(Boolean);
}
