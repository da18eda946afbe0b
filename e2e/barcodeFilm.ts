import { writeFileSync } from 'node:fs';
import { type Browser, chromium } from '@playwright/test';
import { findBrowser } from '../scripts/browser.js';

/** Starts a browser whose camera sees only that barcode. `film` is the path for the camera's film. */
export function launchBeforeBarcode(digits: string, film: string, args: string[] = []): Promise<Browser> {
  writeFileSync(film, filmOf(digits));
  return chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: [
      ...args,
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  });
}

/** A film with a single picture of an article number as a barcode. */
function filmOf(digits: string): Buffer {
  const left = [
    '0001101',
    '0011001',
    '0010011',
    '0111101',
    '0100011',
    '0110001',
    '0101111',
    '0111011',
    '0110111',
    '0001011',
  ];
  const parities = [
    'LLLLLL',
    'LLGLGG',
    'LLGGLG',
    'LLGGGL',
    'LGLLGG',
    'LGGLLG',
    'LGGGLL',
    'LGLGLG',
    'LGLGGL',
    'LGGLGL',
  ];
  const inverted = (bits: string) => [...bits].map((bit) => (bit === '1' ? '0' : '1')).join('');
  const code = (at: number) => left[Number(digits[at])]!;
  const parity = parities[Number(digits[0])]!;
  let bars = '101';
  for (let at = 1; at <= 6; at++) {
    const isL = parity[at - 1] === 'L';
    bars += isL ? code(at) : [...inverted(code(at))].reverse().join('');
  }
  bars += '01010';
  for (let at = 7; at <= 12; at++) bars += inverted(code(at));
  bars += '101';

  const [width, height, barWidth] = [640, 480, 4];
  const luma = Buffer.alloc(width * height, 235);
  const start = Math.floor((width - bars.length * barWidth) / 2);
  for (let y = 140; y < 340; y++) {
    for (let x = 0; x < bars.length * barWidth; x++) {
      if (bars[Math.floor(x / barWidth)] === '1') luma[y * width + start + x] = 16;
    }
  }
  const chroma = Buffer.alloc((width * height) / 2, 128);
  const frame = Buffer.concat([Buffer.from('FRAME\n'), luma, chroma]);
  return Buffer.concat([
    Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\n`),
    frame,
    frame,
  ]);
}
