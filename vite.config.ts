/*
 * Sets up the build of three pages, the development server and the tests together, so that all of
 * them resolve modules by the same rules.
 */
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';
import { buildSha } from './build/buildSha.ts';
import { fewFiles } from './build/fewFiles.ts';
import { offlineWorker } from './build/offlineWorker.ts';
import { pageScripts } from './build/pageScripts.ts';

/**
 * Resolves against this file, so the working directory doesn't matter.
 */
const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));
/**
 * The first match wins, so an import without an extension finds a ".web" variant before the plain
 * file.
 */
const extensions = [
  '.web.tsx',
  '.web.ts',
  '.web.jsx',
  '.web.js',
  '.mjs',
  '.js',
  '.mts',
  '.ts',
  '.jsx',
  '.tsx',
  '.json',
];

/**
 * The alias matches only the bare name "react-native", not paths below it. Defined values are
 * inserted as code, which is why the build's SHA needs JSON.stringify to become a string literal.
 */
export default defineConfig({
  plugins: [pageScripts(), fewFiles(here('./src/main.tsx')), offlineWorker()],
  define: {
    __DEV__: 'false',
    global: 'globalThis',
    BUILD_SHA: JSON.stringify(buildSha()),
  },
  resolve: {
    alias: [{ find: /^react-native$/, replacement: here('./src/phone/reactNative.ts') }],
    extensions,
  },
  optimizeDeps: {
    exclude: ['@sqlite.org/sqlite-wasm'],
    rolldownOptions: { resolve: { extensions } },
  },
  worker: { format: 'es' },
  build: {
    target: 'es2022',
    rolldownOptions: {
      input: { app: here('./index.html'), desk: here('./desk.html'), sheet: here('./sheet.html') },
    },
  },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', 'stand-ins/**/*.test.ts'],
    environment: 'node',
    unstubEnvs: true,
    // Far more than a test needs, because the machine may be busy.
    testTimeout: 120_000,
    expect: { poll: { timeout: 90_000 } },
    server: { deps: { inline: [/react-native/, /@react-navigation/] } },
  },
});
