// Imported before anything else, so that an old version of Node.js says what is wrong.
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Node.js 20.19 or newer is needed, and this is ${process.versions.node}.`);
  console.error("Get it from https://nodejs.org or with your system's packages, then try again.");
  process.exit(1);
}
