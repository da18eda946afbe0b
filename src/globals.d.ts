/** Short commit id of the build; "" when it was made outside a repository. */
declare const BUILD_SHA: string;

declare module '*?page' {
  const script: string;
  export default script;
}
