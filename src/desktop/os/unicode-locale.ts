/**
 * What another program has to be given so that it knows file names beyond ASCII: in a locale without Unicode it would take
 * their letters for question marks, or leave the file out.
 */
export function unicodeLocale({ LC_ALL, LC_CTYPE, LANG }: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  return /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG || '') ? {} : { LC_ALL: 'C.UTF-8' };
}
