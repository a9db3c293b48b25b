/** Known makers of site templates (`casa` in a search), by the owner of their repositories in lower case. */
const CASAS: Readonly<Record<string, string>> = {
  themewagon: 'ThemeWagon',
  startbootstrap: 'Start Bootstrap',
  codewithsadee: 'codewithsadee',
  cloudcannon: 'CloudCannon',
  tailwindtoolbox: 'Tailwind Toolbox',
  saaqi: 'Saqib Islam',
  themefisher: 'Themefisher',
  templatesjungle: 'TemplatesJungle',
  colorlibhq: 'Colorlib',
  cruip: 'Cruip',
  'zeon-studio': 'Zeon Studio',
  onwidget: 'onWidget',
  tailgrids: 'TailGrids',
  uideck: 'UIdeck',
  themesberg: 'Themesberg',
  creativetimofficial: 'Creative Tim',
  wrappixel: 'WrapPixel',
  codedthemes: 'CodedThemes',
  bootstrapdash: 'BootstrapDash',
  gethugothemes: 'Gethugothemes',
}

/** The maker's name, or null for anybody else. */
export const fabricanteDe = (repo: string): string | null => {
  const dono = repo.split('/', 1)[0]!.toLowerCase()
  return Object.hasOwn(CASAS, dono) ? CASAS[dono]! : null
}
