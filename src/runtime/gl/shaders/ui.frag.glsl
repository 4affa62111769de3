void main() {
    Output(MainTexel() * vColor);
}
