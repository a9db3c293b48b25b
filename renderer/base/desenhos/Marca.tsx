/** The product's mark: the filled door is the conversation, the open one the site. */
export const Marca = ({ largura }: { largura: number }) => (
  <svg role="img" aria-label="Mivo" viewBox="0 0 34 26" width={largura} height={(largura * 26) / 34}>
    <path d="M1 25V9a8 8 0 0 1 16 0v16Z" fill="var(--marca)" />
    <path
      d="M16 24.2V9a8 8 0 0 1 16 0v15.2Z"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinejoin="round"
    />
  </svg>
)
