# Writes the description FROM to TO, with the digest of LIBRARY.
file(READ ${FROM} description)
file(SHA256 ${LIBRARY} digest)
file(WRITE ${TO} "${description}sha256 ${digest}\n")
