/** Short commit ID of the build; "" if it was built outside a repository. */
declare const BUILD_SHA: string;

declare module '*?page' {
  const script: string;
  export default script;
}
